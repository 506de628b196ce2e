/*
 * Has Angular call `initializeDatabase` while the app starts, before bootstrapping completes.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserTours } from './services/user-tours';

@NgModule({
  providers: [provideAppInitializer(() => CoreUserTours.initializeDatabase())],
})
export class CoreUserToursModule {}

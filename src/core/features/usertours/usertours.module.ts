import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserToursComponentsModule } from './components/components.module';
import { CoreUserTours } from './services/user-tours';

@NgModule({
  imports: [CoreUserToursComponentsModule],
  providers: [provideAppInitializer(() => CoreUserTours.initializeDatabase())],
})
export class CoreUserToursModule {}

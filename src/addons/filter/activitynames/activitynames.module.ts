/*
 * Hands the activitynames handler to the filter delegate while the app starts; void drops the
 * result, so startup doesn't wait for it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterActivityNamesHandler } from './services/handlers/activitynames';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterActivityNamesHandler))],
})
export class AddonFilterActivityNamesModule {}

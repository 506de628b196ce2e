/*
 * Registers the media handler with the filter delegate while Angular starts the app; nothing waits
 * for the call's result.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterMediaPluginHandler } from './services/handlers/mediaplugin';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterMediaPluginHandler))],
})
export class AddonFilterMediaPluginModule {}

/*
 * Hands the emoticon handler to the filter delegate while the app starts, and ignores what the
 * registration returns.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterEmoticonHandler } from './services/handlers/emoticon';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterEmoticonHandler))],
})
export class AddonFilterEmoticonModule {}

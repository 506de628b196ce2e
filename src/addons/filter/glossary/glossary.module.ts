/*
 * Hands the glossary handler to the filter delegate while the app starts, without holding up the
 * start for it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterGlossaryHandler } from './services/handlers/glossary';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterGlossaryHandler))],
})
export class AddonFilterGlossaryModule {}

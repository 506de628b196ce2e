/*
 * Hands the emailprotect handler to the filter delegate during app start; the void keeps the
 * initializer from returning anything to wait for.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterEmailProtectHandler } from './services/handlers/emailprotect';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterEmailProtectHandler))],
})
export class AddonFilterEmailProtectModule {}

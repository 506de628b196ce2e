/*
 * Makes the handler for PayPal known to the enrolment delegate during app start, without delaying
 * it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { AddonEnrolPaypalHandler } from './enrol-handler';

@NgModule({ providers: [provideAppInitializer(() => void CoreEnrolDelegate.registerHandler(AddonEnrolPaypalHandler))] })
export class AddonEnrolPaypalModule {}

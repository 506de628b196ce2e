/*
 * Registers the fee handler with the enrolment delegate at app start; void keeps the start from
 * waiting.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { AddonEnrolFeeHandler } from './enrol-handler';

@NgModule({ providers: [provideAppInitializer(() => void CoreEnrolDelegate.registerHandler(AddonEnrolFeeHandler))] })
export class AddonEnrolFeeModule {}

/*
 * Registers the handler for self enrolment when the app initializes; the result of the
 * registration is not awaited.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { AddonEnrolSelfHandler } from './services/enrol-handler';

@NgModule({ providers: [provideAppInitializer(() => void CoreEnrolDelegate.registerHandler(AddonEnrolSelfHandler))] })
export class AddonEnrolSelfModule {}

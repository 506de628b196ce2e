/*
 * Has the delegate know the guest handler from app start on, through an initializer that returns
 * nothing to await.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { AddonEnrolGuestHandler } from './services/enrol-handler';

@NgModule({ providers: [provideAppInitializer(() => void CoreEnrolDelegate.registerHandler(AddonEnrolGuestHandler))] })
export class AddonEnrolGuestModule {}

/*
 * Gathers the modules of the enrolment methods, so that importing this one has the handler of each
 * registered at start.
 */
import { NgModule } from '@angular/core';
import { AddonEnrolFeeModule } from './fee/fee.module';
import { AddonEnrolGuestModule } from './guest/guest.module';
import { AddonEnrolPaypalModule } from './paypal/paypal.module';
import { AddonEnrolSelfModule } from './self/self.module';

@NgModule({ imports: [AddonEnrolFeeModule, AddonEnrolGuestModule, AddonEnrolPaypalModule, AddonEnrolSelfModule] })
export class AddonEnrolModule {}

/*
 * Tells the enrolment delegate that methods of type paypal exist and are dealt with in the
 * browser. It therefore has no enrol method of its own, and is enabled without any condition.
 */
import { Injectable } from '@angular/core';
import { CoreEnrolAction } from '@/core/features/enrol/constants';
import type { CoreEnrolHandler } from '@/core/features/enrol/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Courses that people pay for, which the site looks after. */
@Injectable({ providedIn: 'root' })
export class AddonEnrolPaypalHandlerService implements CoreEnrolHandler {
  name = 'AddonEnrolPaypal';
  type = 'paypal';
  enrolmentAction = CoreEnrolAction.BROWSER;

  async isEnabled(): Promise<boolean> {
    return true;
  }
}

export const AddonEnrolPaypalHandler = makeSingletonProxy(AddonEnrolPaypalHandlerService);

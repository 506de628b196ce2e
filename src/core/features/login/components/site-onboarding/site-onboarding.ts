/*
 * Leads new users through an introduction in a modal, with step as the current position. Skipping
 * it or going to the website stores that it was seen and closes the modal. The click handlers stop
 * their event first, so that elements further out don't react to it as well.
 */
import { Component } from '@angular/core';
import { CoreConfig } from '@/core/services/config';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { ONBOARDING_DONE, PLATFORM_WEBSITE } from '../../constants';

/** An introduction for new users. Learners go on to their site, and others are told how to get one. */
@Component({
  selector: 'core-login-site-onboarding',
  templateUrl: './site-onboarding.html',
  styleUrl: './site-onboarding.scss',
  standalone: false,
})
export class CoreLoginSiteOnboardingComponent {
  step = 0;
  readonly benefits = [
    'core.login.onboardingcreatemanagecourses',
    'core.login.onboardingenrolmanagestudents',
    'core.login.onboardingprovidefeedback',
  ];

  next(event: Event): void {
    event.stopPropagation();
    this.step++;
  }

  previous(event: Event): void {
    event.stopPropagation();
    // Going back from step 0 closes the modal without storing anything, so the introduction
    // doesn't count as seen.
    if (this.step) this.step--;
    else void ModalController.dismiss();
  }

  skip(event: Event): void {
    event.stopPropagation();
    this.saveOnboardingDone();
    void ModalController.dismiss();
  }

  gotoWeb(event: Event): void {
    event.stopPropagation();
    this.saveOnboardingDone();
    void CoreUtils.openInBrowser(PLATFORM_WEBSITE, { showBrowserWarning: false });
    void ModalController.dismiss();
  }

  /**
   * Nobody waits for the result, so the modal closes without delay even when storing is slow or
   * fails.
   */
  saveOnboardingDone(): void {
    CoreConfig.set(ONBOARDING_DONE, 1).catch((error) => {
      // if this fails, the introduction is shown once more
      CoreLogger.getInstance('CoreLoginSiteOnboardingComponent').error(
        'Error storing that the introduction was seen',
        error,
      );
    });
  }
}

import { Component } from '@angular/core';

/** Creates an account on a site. */
@Component({ selector: 'page-core-login-email-signup', templateUrl: 'email-signup.html', standalone: false })
export class CoreLoginEmailSignupPage {
  /** From the route. */
  siteUrl = '';
}

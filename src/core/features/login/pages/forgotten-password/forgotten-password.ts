import { Component } from '@angular/core';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';

/** Asks a site to help somebody who forgot the password. */
@Component({ selector: 'page-core-login-forgotten-password', templateUrl: 'forgotten-password.html', standalone: false })
export class CoreLoginForgottenPasswordPage {
  // From the route.
  siteUrl = '';
  siteConfig?: CoreSitePublicConfig;
  username = '';
}

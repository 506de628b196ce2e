import { Component } from '@angular/core';

/** For users whose site wants them to agree to its policy first. */
@Component({ selector: 'page-core-login-site-policy', templateUrl: 'site-policy.html', standalone: false })
export class CoreLoginSitePolicyPage {
  /** From the route, else the current site. */
  siteId = '';
}

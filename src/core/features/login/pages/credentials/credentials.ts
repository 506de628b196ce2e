import { Component } from '@angular/core';
import type { CoreSiteCheckResult } from '@/core/services/sites';

/** Logs somebody in to a site for the first time. */
@Component({ selector: 'page-core-login-credentials', templateUrl: 'credentials.html', standalone: false })
export class CoreLoginCredentialsPage {
  // From the route: either what checking the site gave, or its address.
  siteCheck?: CoreSiteCheckResult;
  siteUrl = '';
  siteName?: string;
  logoUrl?: string;
  username = '';
  /** Opened on the site after log-in. */
  urlToOpen?: string;
}

import { Component } from '@angular/core';
import type { CoreRedirectPayload } from '@/core/services/app';

/** Asks for the password of a stored account again. */
@Component({ selector: 'page-core-login-reconnect', templateUrl: 'reconnect.html', standalone: false })
export class CoreLoginReconnectPage {
  // From the route.
  siteId = '';
  /** Where the user was, or wanted to go. */
  redirectData?: CoreRedirectPayload;
}

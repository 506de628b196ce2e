import { Component } from '@angular/core';

/** Where somebody says which site to connect to. */
@Component({ selector: 'page-core-login-site', templateUrl: 'site.html', standalone: false })
export class CoreLoginSitePage {
  /** From the route. */
  showKeyboard = false;
}

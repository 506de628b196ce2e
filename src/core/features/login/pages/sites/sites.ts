import { Component } from '@angular/core';

/** The accounts on this device. The route's `openAddSite` leads on to adding another. */
@Component({ selector: 'page-core-login-sites', templateUrl: 'sites.html', standalone: false })
export class CoreLoginSitesPage {
  loaded = false;
}

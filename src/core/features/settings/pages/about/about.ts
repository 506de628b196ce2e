/*
 * Shows the app's name and version with links to policies and feedback. The links are worked out
 * once, when the page is created, from the app's configuration and the current site, and those
 * without an address are dropped.
 */
import { Component } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';

interface AboutLink {
  label: string;
  icon: string;
  url?: string;
  autoLogin: 'yes' | 'no';
}

/** The app's version, and links to further information. */
@Component({ selector: 'page-core-app-settings-about', templateUrl: './about.html', standalone: false })
export class CoreSettingsAboutPage {
  readonly appName = CoreConstants.CONFIG.appname;
  readonly versionName = CoreConstants.CONFIG.versionname;
  /** The links that have an address. */
  readonly links = getLinks().filter(({ url }) => url);

  openPage(page: string): void {
    void CoreNavigator.navigate(page);
  }
}

function getLinks(): AboutLink[] {
  const { privacypolicy, a11yStatement, appsportal, feedbackFormUrl, feedbackportal, legalDisclaimer } =
    CoreConstants.CONFIG;
  const site = CoreSites.getCurrentSite();
  const config = site?.getStoredConfig();
  // A form's own address wins. Otherwise the address is built from the portal's, and it stays
  // empty if there is no portal either.
  const survey = feedbackFormUrl ?? (feedbackportal && `${feedbackportal}/mobileapp`);
  // The site's policies come before the app's own, and an empty setting falls through to the next.
  // The survey is for administrators of the current site; for others its address is empty, so the
  // filter in the page removes the link.
  return [
    {
      label: 'core.settings.privacypolicy',
      icon: 'fas-user-shield',
      autoLogin: 'no',
      url: config?.['tool_mobile_apppolicy'] || config?.['sitepolicy'] || privacypolicy,
    },
    {
      label: 'core.settings.accessstatement',
      icon: 'fas-universal-access',
      autoLogin: 'no',
      url: a11yStatement ?? (appsportal && `${appsportal}/admin/tool/policy/view.php?versionid=5`),
    },
    {
      label: 'core.settings.helpusimprove',
      icon: 'fas-bullhorn',
      autoLogin: 'yes',
      url: site?.isAdmin() ? survey : '',
    },
    { label: 'core.settings.legaldisclaimer', icon: 'fas-scale-balanced', autoLogin: 'no', url: legalDisclaimer },
  ];
}

/*
 * Shows the policy of the current site and lets the user either accept it and go on, or log out.
 * `ngOnInit` first makes sure that the page is meant for the current account, then
 * `fetchSitePolicy` gets the address and decides between a frame and a link. `cancel` is also the
 * way out when either of these steps fails.
 */
import { Component, type OnInit } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { SITES_PATH } from '../../constants';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';

const PAGES = ['html', 'htm'];

/** The page for users who have to accept the policy of the site first. */
@Component({
  selector: 'page-core-login-site-policy',
  templateUrl: './site-policy.html',
  styleUrls: ['../../styles/page.scss', './site-policy.scss'],
  standalone: false,
})
export class CoreLoginSitePolicyPage implements OnInit {
  siteId = '';
  /** Address of the policy. */
  sitePolicy?: string;
  /** Whether the policy can be shown on this page. */
  showInline = false;
  policyLoaded = false;

  protected currentSite?: CoreSite;

  async ngOnInit(): Promise<void> {
    this.currentSite = CoreSites.getCurrentSite();
    // An empty parameter counts as a missing one, so the page then belongs to the current account.
    this.siteId = CoreNavigator.getRouteParam('siteId') || CoreSites.getCurrentSiteId();
    // The policy of an account that isn't the current one can't be accepted here, so the page
    // closes without a message.
    if (!this.currentSite || this.siteId !== this.currentSite.getId()) {
      await this.cancel();
      return;
    }
    await this.fetchSitePolicy();
  }

  async accept(): Promise<void> {
    try {
      await whileLoading(async () => {
        // Has to succeed first. If it throws, the stored answers stay, no event is sent and the
        // user remains on the page.
        await CoreLoginHelper.acceptSitePolicy(this.siteId);
        // the site may have refused calls before the policy was accepted, and these refusals are stored
        await CoreUtils.ignoreErrors(this.currentSite?.invalidateWsCache());
        // Sent after the stored refusals are dropped, so that listeners who call the site again
        // don't get them.
        CoreEvents.trigger(CoreEvents.SITE_POLICY_AGREED, {}, this.siteId);
        await CoreNavigator.navigateToSiteHome();
      }, 'core.sending');
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error accepting site policy.');
    }
  }

  async cancel(): Promise<void> {
    // A failed logout must not keep the user on this page, so the navigation follows in any case.
    await CoreUtils.ignoreErrors(CoreSites.logout());
    await CoreNavigator.navigate(SITES_PATH, { reset: true });
  }

  private async fetchSitePolicy(): Promise<void> {
    try {
      this.sitePolicy = await CoreLoginHelper.getSitePolicy(this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting site policy.');
      await this.cancel();
      return;
    }

    this.showInline = await isPage(this.sitePolicy);
    // Set after `showInline` has its final value, so the page never counts as loaded while the
    // choice between frame and link is open.
    this.policyLoaded = true;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'auth_email_get_signup_settings',
      name: Translate.instant('core.login.policyagreement'),
      data: { category: 'policy' },
      url: '/user/policy.php',
    });
  }
}

/**
 * Decides by the type that is found for the address and not by its ending alone: `policy.html`
 * gives true and `policy.pdf` false. A type without a known extension counts as no page.
 */
async function isPage(url: string): Promise<boolean> {
  try {
    const mimetype = await CoreUtils.getMimeTypeFromUrl(url);
    return PAGES.includes(CoreMimetypeUtils.getExtension(mimetype, url) ?? '');
  } catch {
    // if the type of the document isn't known, there is a link to it
    return false;
  }
}

/*
 * Finds the policy of a stored site and records that the user agrees to it. The address comes from
 * the site's configuration or, if that can't be read, from the settings for creating an account.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { type CoreStatusWithWarningsWSResponse, CoreWS } from '@/core/services/ws';
import type { CoreLoginSignupSettings } from '../../types';

/** Reads the policy that users of a site have to accept. */
@Injectable({ providedIn: 'root' })
export class CoreLoginSitePolicy {
  /** The address of the policy. */
  async getSitePolicy(siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    // The second source is asked only when `getConfig` rejects. An empty value that it resolves
    // with leads straight to the error below, and so does a missing policy in the signup settings.
    const sitePolicy = await site.getConfig('sitepolicy', true).catch(() => this.getPolicyForSignup(site));
    if (!sitePolicy) throw new CoreError('Cannot retrieve site policy');
    return sitePolicy;
  }

  async acceptSitePolicy(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { status, warnings = [] } = await site.write<CoreStatusWithWarningsWSResponse>('core_user_agree_site_policy');
    // Having agreed before counts as success, even though the status is falsy then. Otherwise the
    // first warning becomes the error, if there is one.
    if (status || warnings.some(({ warningcode }) => warningcode === 'alreadyagreed')) return;

    throw warnings.length ? new CoreWSError(warnings[0]) : new CoreError('Cannot agree site policy');
  }

  /** For sites that only send their settings after the user has accepted the policy. */
  private async getPolicyForSignup(site: CoreSite): Promise<string | undefined> {
    const settings = await CoreWS.callAjax<CoreLoginSignupSettings>(
      'auth_email_get_signup_settings',
      {},
      { siteUrl: site.getURL() },
    );
    return settings.sitepolicy;
  }
}

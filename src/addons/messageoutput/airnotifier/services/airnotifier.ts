/*
 * Asks the site for the user's devices, switches them on or off, and finds out whether the site
 * can push at all. Reads go through the site's cache under the two keys built here, and
 * `invalidateUserDevices` has to use the same key as `getUserDevices` to have an effect. After a
 * log-in, `warnPushDisabledForAdmin` combines the check of the site with a prompt, whose answer is
 * kept in the site's local settings.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError, type CoreWSErrorData } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND } from '../constants';
import type { AddonMessageOutputAirnotifierDeviceRecord } from '../types';

const PREFIX = 'qzaMessageOutputAirnotifier:';

/** The devices to which a site pushes notifications, and whether it can. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputAirnotifierProvider {
  /** @param ignoreCache Whether only the site may answer. */
  async getUserDevices(ignoreCache?: boolean, siteId?: string): Promise<AddonMessageOutputAirnotifierDeviceRecord[]> {
    const site = await CoreSites.getSite(siteId);
    // Only devices registered for this app's id are asked for. Without `ignoreCache`, the last
    // spread adds nothing and the usual cache rules hold.
    const { devices } = await site.read<{ devices: AddonMessageOutputAirnotifierDeviceRecord[] }>(
      'message_airnotifier_get_user_devices',
      { appid: CoreConstants.CONFIG.app_id },
      {
        cacheKey: this.getUserDevicesCacheKey(),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        ...(ignoreCache && { getFromCache: false, emergencyCache: false }),
      },
    );
    return devices;
  }

  async invalidateUserDevices(siteId?: string): Promise<void> {
    await invalidate(this.getUserDevicesCacheKey(), siteId);
  }

  async enableDevice(deviceId: number, enable: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { success, warnings } = await site.write<{ success: boolean; warnings?: CoreWSErrorData[] }>(
      'message_airnotifier_enable_device',
      { deviceid: deviceId, enable: !!enable },
    );
    // A refusal arrives as an ordinary answer, so it is turned into an error here; the devices
    // page relies on that to set its switch back. The first warning says why, if there is one.
    if (!success) throw warnings?.length ? new CoreWSError(warnings[0]) : new CoreError('Error enabling device');
  }

  async isSystemConfigured(
    options: { readingStrategy?: CoreSitesReadingStrategy; siteId?: string } = {},
  ): Promise<boolean> {
    const site = await CoreSites.getSite(options.siteId);
    const answer = await site.read(
      'message_airnotifier_is_system_configured',
      {},
      {
        cacheKey: this.getSystemConfiguredCacheKey(),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        // any answer will do, as everything but 1 means no
        responseExpected: false,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
    // Strictly the number 1: an empty answer, 0 or `true` all count as not configured.
    return answer === 1;
  }

  /** Tells administrators when nobody gets notifications, unless they know. Never rejects. */
  async warnPushDisabledForAdmin(siteId?: string): Promise<void> {
    // Without an id there is no telling which site the log-in was for.
    if (!siteId) return;
    try {
      const site = await CoreSites.getSite(siteId);
      // The cheapest check comes first: for anyone but an administrator, neither the local
      // settings nor the site are asked. The setting counts as 0 until it is stored.
      if (
        !site.getInfo()?.userissiteadmin ||
        (await site.getLocalSiteConfig(ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND, 0))
      )
        return;
      // A stored answer could be out of date and cause a false warning. If the site can't be
      // reached, the error ends in the `catch` and nobody is warned.
      if (await this.isSystemConfigured({ readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId })) return;
      // Only a ticked box is remembered. With any other answer, the next log-in checks and warns
      // again.
      if (await this.askAdmin(site)) await site.setLocalSiteConfig(ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND, 1);
    } catch {
      // this runs at the log-in, which must not fail because of it
    }
  }

  getUserDevicesCacheKey(): string {
    return `${PREFIX}userDevices`;
  }

  getSystemConfiguredCacheKey(): string {
    return `${PREFIX}isAirnotifierConfigured`;
  }

  /** Answers whether not to tell again. */
  private askAdmin(site: CoreSite): Promise<boolean> {
    // The page to open depends on the site's version: from 3.11 on it is the check of the
    // configuration, before that the general message settings.
    const page = site.isVersionGreaterEqualThan('3.11')
      ? 'message/output/airnotifier/checkconfiguration.php'
      : 'admin/message.php';
    return CoreDomUtils.showPrompt<boolean>(
      Translate.instant('addon.messageoutput_airnotifier.pushdisabledwarning'),
      undefined,
      Translate.instant('core.dontshowagain'),
      'checkbox',
      [
        { text: Translate.instant('core.ok') },
        {
          text: Translate.instant('core.goto', { $a: Translate.instant('core.settings.settings') }),
          handler: (data, resolve) => {
            // `data` holds the state of the checkboxes, of which there is one: `[true]` resolves
            // to true. The answer is given before the browser opens, so it doesn't depend on that.
            resolve(!!(data as boolean[])[0]);
            void CoreUtils.openInBrowser(CorePath.concatenatePaths(site.getURL(), page), { showBrowserWarning: false });
          },
        },
      ],
    );
  }
}

export const AddonMessageOutputAirnotifier = makeSingletonProxy(AddonMessageOutputAirnotifierProvider);

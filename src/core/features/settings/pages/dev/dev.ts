/*
 * Lets developers switch the text direction, safe area margins, style sheets and staging sites,
 * and shows the plugins and disabled features of the current site. The direction and margins act
 * directly on the document, and their fields start from the app's present state. The choice of
 * staging sites is stored through the settings helper, so the page remembers the last stored value
 * to skip needless saves and to recover from failed ones.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { FAQ_QRCODE_INFO_DONE, ONBOARDING_DONE } from '@/core/features/login/constants';
import { CoreSitePlugins, type CoreSitePluginsPlugin } from '@/core/features/siteplugins/services/siteplugins';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSettingsHelper } from '../../services/settings-helper';

const SAFE_AREA_CLASS = 'force-safe-area-margins';
const DISABLED = 'disabled';

/** A group of style sheets that can be switched off together. */
class StyleSwitch {
  /**
   * Changing this has no effect on the page until apply is called.
   */
  isOn: boolean;
  /** The number of style sheets that are not empty. */
  readonly count: number;

  /** @param selector Selects the style elements in the page. */
  constructor(private readonly selector: string) {
    const sheets = this.find();
    // One active sheet is enough for the group to count as on. A group without sheets counts as
    // off.
    this.isOn = sheets.some(({ media }) => media !== DISABLED);
    this.count = sheets.filter(({ textContent }) => textContent).length;
  }

  /**
   * The sheets are looked up again each time, so those added since the construction are switched
   * too. Switching on removes the media attribute altogether, whatever its value was.
   */
  apply(): void {
    for (const sheet of this.find()) {
      if (this.isOn) sheet.removeAttribute('media');
      else sheet.setAttribute('media', DISABLED);
    }
  }

  private find(): HTMLStyleElement[] {
    return [...document.head.querySelectorAll<HTMLStyleElement>(this.selector)];
  }
}

/**
 * Options for developers: they change the look of the app, and show the features of the site. These texts aren't
 * translated.
 */
@Component({ selector: 'page-core-app-settings-dev', templateUrl: './dev.html', standalone: false })
export class CoreSettingsDevPage implements OnInit {
  rtl = CorePlatform.isRTL;
  forceSafeAreaMargins = document.documentElement.classList.contains(SAFE_AREA_CLASS);
  /**
   * This has to stay above the fields that use it, as fields are initialized in the order of their
   * declaration.
   */
  readonly siteId = CoreSites.getCurrentSite()?.getId();
  readonly stagingSitesCount = CoreConstants.CONFIG.sites.filter(({ staging }) => staging).length;
  /** Undefined until it is read. */
  enableStagingSites?: boolean;
  /** Undefined when there is no current site. */
  readonly remoteStyles = this.siteId ? new StyleSwitch(`style[id$="${this.siteId}"]`) : undefined;
  readonly pluginStyles = this.siteId ? new StyleSwitch('style[id^="siteplugin-"]') : undefined;
  readonly userToursEnabled = !CoreUserTours.isDisabled();
  /**
   * Just these three members are kept, and they are also what copyInfo puts on the clipboard.
   */
  readonly sitePlugins: CoreSitePluginsPlugin[] = this.siteId
    ? CoreSitePlugins.getCurrentSitePluginList().map(({ addon, component, version }) => ({ addon, component, version }))
    : [];
  disabledFeatures: string[] = [];

  /**
   * The value that was last read or stored.
   */
  private previousEnableStagingSites?: boolean;

  get direction(): 'rtl' | 'ltr' {
    return this.rtl ? 'rtl' : 'ltr';
  }

  async ngOnInit(): Promise<void> {
    // Both fields get the same value, so a call of setEnabledStagingSites with the value just read
    // saves nothing. If the configuration has no staging sites, both stay undefined.
    if (this.stagingSitesCount)
      this.enableStagingSites = this.previousEnableStagingSites = await CoreSettingsHelper.hasEnabledStagingSites();

    // without a connection, this may not be known
    const config = await CoreUtils.ignoreErrors(CoreSites.getCurrentSite()?.getPublicConfig());
    // The setting is a list with commas. Empty names are dropped, so "a,,b" gives "a" and "b". If
    // the configuration is unknown, the list is empty.
    this.disabledFeatures = config?.tool_mobile_disabledfeatures?.split(',').filter((name) => name) ?? [];
  }

  rtlChanged(): void {
    document.dir = this.direction;
  }

  safeAreaChanged(): void {
    document.documentElement.classList.toggle(SAFE_AREA_CLASS, this.forceSafeAreaMargins);
  }

  async setEnabledStagingSites(enabled: boolean): Promise<void> {
    // This also ends the call that may follow when a failure below sets the option back.
    if (enabled === this.previousEnableStagingSites) return;
    try {
      await CoreSettingsHelper.setEnabledStagingSites(enabled);
      // Only set after the save has succeeded, so it doesn't get ahead of the stored value.
      this.previousEnableStagingSites = enabled;
    } catch (error) {
      // If switching on fails, the option returns to off, which still equals the remembered value.
      this.enableStagingSites = !enabled;
      void CoreDomUtils.showErrorModal(error);
    }
  }

  async resetUserTours(): Promise<void> {
    await CoreUserTours.resetTours();
    // The marks for the onboarding and the QR code information are configuration entries of their
    // own, so they are deleted in addition to resetting the tours. The message appears only after
    // both are gone.
    await Promise.all([CoreConfig.delete(ONBOARDING_DONE), CoreConfig.delete(FAQ_QRCODE_INFO_DONE)]);
    void CoreDomUtils.showToast('User tours have been reseted');
  }

  copyInfo(): void {
    const { disabledFeatures, sitePlugins } = this;
    void CoreUtils.copyToClipboard(JSON.stringify({ disabledFeatures, sitePlugins }));
  }
}

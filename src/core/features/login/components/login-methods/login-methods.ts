import { Component, Input, type OnInit } from '@angular/core';
import type { CoreSiteIdentityProvider, CoreSitePublicConfig } from '@/core/classes/site/types';
import { isOn } from '@/core/directives/flags';
import type { CoreRedirectPayload } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreLoginHelper } from '../../services/login-helper';
import type { CoreLoginMethod } from '../../types';

/** The ways to log in without a password: with a QR code, and with identity providers. */
@Component({
  selector: 'core-login-methods',
  templateUrl: './login-methods.html',
  styleUrl: './login-methods.scss',
  standalone: false,
})
export class CoreLoginMethodsComponent implements OnInit {
  /** Whether the account is on the device already, and the user only has to log in again. */
  @Input({ transform: isOn }) reconnect = false;
  @Input() siteUrl = '';
  @Input() siteConfig?: CoreSitePublicConfig;
  /** The page that opens after the login. */
  @Input() redirectData?: CoreRedirectPayload;

  isBrowserSSO = false;
  showScanQR = false;
  loginMethods: CoreLoginMethod[] = [];
  identityProviders: CoreSiteIdentityProvider[] = [];

  async ngOnInit(): Promise<void> {
    if (this.reconnect) {
      this.loginMethods = await CoreLoginHelper.getLoginMethods();
      const defaultMethod = CoreSites.getCurrentSite()?.isLoggedOut()
        ? await CoreLoginHelper.getDefaultLoginMethod()
        : undefined;
      await defaultMethod?.action();
    }
    if (!this.siteConfig) return;

    this.isBrowserSSO = CoreLoginHelper.isSSOLoginNeeded(this.siteConfig.typeoflogin);
    if (!this.isBrowserSSO) this.identityProviders = CoreLoginHelper.getValidIdentityProviders(this.siteConfig);
    this.showScanQR =
      (this.reconnect && CoreLoginHelper.displayQRInSiteScreen()) ||
      (await CoreLoginHelper.displayQRInCredentialsScreen(this.siteConfig.tool_mobile_qrcodetype));
  }

  async showInstructionsAndScanQR(): Promise<void> {
    // errors were shown already, and the user may have cancelled
    await CoreUtils.ignoreErrors(
      CoreLoginHelper.showScanQRInstructions().then(() => CoreLoginHelper.scanQR(this.siteUrl)),
    );
  }

  async oauthClicked(provider: CoreSiteIdentityProvider): Promise<void> {
    const { siteUrl, siteConfig, redirectData } = this;
    if (await CoreLoginHelper.openBrowserForOAuthLogin(siteUrl, provider, siteConfig?.launchurl, redirectData)) return;
    void CoreDomUtils.showErrorModal('Invalid data.');
  }
}

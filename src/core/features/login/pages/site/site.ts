import { Component, type ElementRef, type OnInit, ViewChild } from '@angular/core';
import { type AbstractControl, FormControl, FormGroup, type ValidationErrors } from '@angular/forms';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import type { CoreDemoSite } from '@/core/environment';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { type CoreSiteCheckResult, CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { toSearchable } from '@/core/services/text-utils/texts';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreUrl } from '@/core/singletons/url';
import { CoreLoginSiteHelpComponent, CoreLoginSiteOnboardingComponent } from '../../components/components.module';
import { ONBOARDING_DONE, SITE_PATH, SITES_PATH } from '../../constants';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';
import { CoreReferrer } from '../../services/referrer';
import { showLoginIssue } from './login-issue';
import { logInWithCode } from './scan-login';
import { CoreLoginSiteFinderSettings, type CoreLoginSiteInfoExtended, extendCoreLoginSiteInfo } from './site-info';

/** The number of characters from which on a text may be the beginning of an address. */
const MINIMUM_LENGTH = 3;

/** Sites are searched after a pause in the typing of this length, in milliseconds. */
const SEARCH_DELAY = 1000;

/** How long the page waits for the link with which the app was installed, in milliseconds. */
const REFERRER_TIMEOUT = 1000;

/** The address that the app shows as an example. Nobody can connect to it. */
const EXAMPLE_ADDRESS = /^(https?:\/\/)?campus\.example\.org/i;

/** The page on which people choose their site. */
@Component({
  selector: 'page-core-login-site',
  templateUrl: './site.html',
  styleUrls: ['../../styles/page.scss', './site.scss'],
  standalone: false,
})
export class CoreLoginSitePage implements OnInit {
  @ViewChild('siteFormEl') private formElement?: ElementRef<HTMLFormElement>;

  /**
   * How sites are chosen: "list" only offers the sites of the configuration, "url" asks for the address, and with any
   * other value, sites can also be searched.
   */
  siteSelector = 'sitefinder';
  siteForm?: FormGroup<{ siteUrl: FormControl<string> }>;
  siteFinderSettings = new CoreLoginSiteFinderSettings();
  fixedSites?: CoreLoginSiteInfoExtended[];
  filteredSites?: CoreLoginSiteInfoExtended[];
  filter = '';
  /** What searching has found. */
  sites: CoreLoginSiteInfoExtended[] = [];
  hasSites = false;
  loadingSites = false;
  /** An entry for the address that the user has typed. */
  enteredSiteUrl?: CoreLoginSiteInfoExtended;
  showScanQR = false;
  showKeyboard = false;

  readonly searchFunction = CoreUtils.debounce((search: string) => this.findSites(search), SEARCH_DELAY);

  /** Whether the introduction covers the page and has the focus. */
  private hasIntroduction = false;

  async ngOnInit(): Promise<void> {
    CoreApp.setSystemUIColors();
    this.siteSelector = CoreConstants.CONFIG.multisitesdisplay;

    const siteUrl = (await this.initSiteSelector()) ?? (await this.welcome());
    this.showScanQR = CoreLoginHelper.displayQRInSiteScreen();
    this.showKeyboard = !!CoreNavigator.getRouteBooleanParam('showKeyboard') && !this.hasIntroduction;
    this.siteForm = new FormGroup({
      siteUrl: new FormControl(siteUrl, {
        nonNullable: true,
        validators: (control) => this.kestroUrlValidator(control),
      }),
    });
  }

  /** Accepts addresses, and the names of demo sites. */
  kestroUrlValidator({ value }: AbstractControl<string>): ValidationErrors | null {
    const text = value.trim();
    const isValid =
      (text.length >= MINIMUM_LENGTH && CoreUrl.isValidKestroUrl(text)) || !!CoreSites.getDemoSiteData(text);
    return isValid ? null : { siteUrl: { value } };
  }

  async connect(url: string, event?: Event, foundSite?: CoreLoginSiteInfoExtended): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    CoreApp.closeKeyboard();

    const address = url.trim();
    if (!address) {
      void CoreDomUtils.showErrorModal('core.login.siteurlrequired', true);
    } else if (!CoreNetwork.isOnline()) {
      void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
    } else if (EXAMPLE_ADDRESS.test(address)) {
      await this.showLoginIssue(new CoreError(Translate.instant('core.login.errorexampleurl')));
    } else {
      const demoSite = CoreSites.getDemoSiteData(address);
      if (demoSite) await this.loginDemoSite(demoSite);
      else await this.checkAndLogin(address, foundSite);
    }
  }

  /** The list shows what fits the text of the search bar. */
  filterChanged(event?: Event): void {
    this.filter = (event?.target as HTMLIonSearchbarElement | null | undefined)?.value ?? '';
    const text = toSearchable(this.filter.trim());
    this.filteredSites = this.fixedSites?.filter(({ title, noProtocolUrl, location }) =>
      [title, noProtocolUrl, location].some((line) => toSearchable(line).includes(text)),
    );
  }

  searchSite(event: Event, text: string): void {
    this.loadingSites = true;
    const url = text.trim();
    const canBeAddress = !!this.siteForm?.valid && url.length >= MINIMUM_LENGTH;
    this.enteredSiteUrl = canBeAddress
      ? { url, name: 'connect', title: '', location: '', noProtocolUrl: CoreUrl.removeProtocol(url) }
      : undefined;
    this.searchFunction(url);
  }

  async showInstructionsAndScanQR(): Promise<void> {
    try {
      await CoreLoginHelper.showScanQRInstructions();
    } catch {
      // the user has cancelled
      return;
    }
    await this.customScanQR();
  }

  async customScanQR(): Promise<void> {
    const text = await CoreUtils.scanQR();
    if (text) await whileLoading(() => logInWithCode(text));
  }

  async showHelp(): Promise<void> {
    await CoreDomUtils.openModal({ component: CoreLoginSiteHelpComponent, cssClass: 'core-modal-fullscreen' });
  }

  async showOnboarding(): Promise<void> {
    await CoreDomUtils.openModal({ component: CoreLoginSiteOnboardingComponent, cssClass: 'core-modal-fullscreen' });
  }

  openSettings(): void {
    void CoreNavigator.navigate('/settings');
  }

  /** If the configuration has sites, shows them and answers the address of the first one. */
  private async initSiteSelector(): Promise<string | undefined> {
    const sites = await CoreLoginHelper.getAvailableSites();
    if (!sites.length) return undefined;

    this.siteSelector = 'list';
    this.fixedSites = this.filteredSites = extendCoreLoginSiteInfo(sites, this.siteFinderSettings);
    if (!this.fixedSites.some(({ imageurl }) => imageurl)) this.siteFinderSettings.displayimage = false;
    return this.fixedSites[0].url;
  }

  /**
   * For new users: if the app was installed with the link of a site, connects to that site and answers its address.
   * Otherwise, shows an introduction.
   */
  private async welcome(): Promise<string> {
    const hasOnboarding = CoreConstants.CONFIG.enableonboarding && !CorePlatform.isIOS();
    const siteUrl = await this.consumeInstallReferrerUrl();
    if (siteUrl) {
      void this.connect(siteUrl);
      if (hasOnboarding) await CoreConfig.set(ONBOARDING_DONE, 1);
      return siteUrl;
    }
    if (hasOnboarding) await this.initOnboarding();
    return '';
  }

  private async initOnboarding(): Promise<void> {
    const isDone = await CoreConfig.get(ONBOARDING_DONE, 0);
    if (isDone || !CoreNavigator.isCurrent(SITE_PATH)) return; // a link may have opened another page meanwhile

    this.hasIntroduction = true;
    void this.showOnboarding();
  }

  private async consumeInstallReferrerUrl(): Promise<string | undefined> {
    const url = await CoreUtils.ignoreErrors(
      CoreUtils.timeoutPromise(CoreReferrer.consumeInstallReferrerUrl(), REFERRER_TIMEOUT),
    );
    if (!url) return undefined;
    const accounts = await CoreUtils.ignoreErrors(CoreSites.getSites(), []);
    // the address is decoded, as it was a parameter of the installation link
    return accounts.length ? undefined : CoreTextUtils.decodeURIComponent(url);
  }

  private async checkAndLogin(address: string, foundSite?: CoreLoginSiteInfoExtended): Promise<void> {
    try {
      await whileLoading(async () => this.login(await this.checkSite(address), foundSite));
    } catch (error) {
      await this.showLoginIssue(error);
    }
  }

  /** Looks for a site at the address. If there is none, tries the address that the site probably has. */
  private async checkSite(address: string): Promise<CoreSiteCheckResult> {
    try {
      return await CoreSites.checkSite(address);
    } catch (error) {
      const guess = CoreUrl.guessKestroDomain(address);
      if (!guess || guess === address) throw error;
      return CoreSites.checkSite(guess).catch((secondError: unknown) => {
        throw error ?? secondError;
      });
    }
  }

  private async login(siteCheck: CoreSiteCheckResult, foundSite?: CoreLoginSiteInfoExtended): Promise<void> {
    try {
      await CoreSites.checkApplication(siteCheck.config);
    } catch {
      // the user was told to install a newer version of the app
      return;
    }
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true);

    const found =
      foundSite && this.siteSelector !== 'list' ? { siteName: foundSite.name, logoUrl: foundSite.imageurl } : {};
    // after a reload of the page, only this parameter is left
    const { siteUrl } = siteCheck;
    await CoreNavigator.navigate('/login/credentials', { params: { siteUrl, siteCheck, ...found } });
  }

  private async loginDemoSite({ url, username, password }: CoreDemoSite): Promise<void> {
    try {
      await whileLoading(async () => {
        const { siteUrl, token, privateToken } = await CoreSites.getUserToken(url, username, password);
        await CoreSites.newSite(siteUrl, token, privateToken);
        CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true);
        await CoreNavigator.navigateToSiteHome();
      });
    } catch (error) {
      CoreLoginHelper.treatUserTokenError(url, error, username, password);
      if ((error as { loggedout?: boolean }).loggedout) await CoreNavigator.navigate(SITES_PATH, { reset: true });
    }
  }

  private showLoginIssue(error: unknown): Promise<void> {
    return showLoginIssue(error, () => void this.showHelp());
  }

  private async findSites(search: string): Promise<void> {
    const canSearch = search.length >= MINIMUM_LENGTH;
    // If the search fails, the user can still connect to the typed address.
    if (canSearch)
      this.sites = extendCoreLoginSiteInfo(await CoreSites.findSites(search).catch(() => []), this.siteFinderSettings);
    this.hasSites = canSearch && !!this.sites.length;
    this.loadingSites = false;
  }
}

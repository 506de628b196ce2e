import { type Observable, Subject } from 'rxjs';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';

export enum CoreColorScheme {
  LIGHT = 'light',
  DARK = 'dark',
  /** Follows the setting of the device. */
  SYSTEM = 'system',
}

/** The key with which earlier versions have stored the text size. */
const OLD_FONT_SIZE = 'CoreSettingsFontSize';

/** The look of the app: its text size and its colours. */
export class CoreSettingsAppearance {
  private readonly darkMode = new Subject<boolean>();
  private colorScheme: `${CoreColorScheme}` = CoreColorScheme.LIGHT;
  private allowedColorSchemes?: CoreColorScheme[];
  /** Whether the device is in dark mode. */
  private devicePreference?: MediaQueryList;

  /** Sets the look of the app. To be called once, at the start. */
  async initialize(): Promise<void> {
    this.devicePreference = window.matchMedia('(prefers-color-scheme: dark)');
    this.devicePreference.addEventListener('change', () => this.setColorScheme(this.colorScheme));

    if (!CoreConstants.CONFIG.forceColorScheme) {
      CoreEvents.onMultiple([CoreEvents.LOGIN, CoreEvents.SITE_UPDATED], () => this.applySiteColorScheme());
      CoreEvents.on(CoreEvents.LOGOUT, () => void this.initColorScheme());
    }

    await this.upgradeFontSize();
    void this.applyStoredLooks();
  }

  /** The name of the zoom level that the user has chosen. */
  getZoomLevel(): Promise<string> {
    return CoreConfig.get(CoreConstants.SETTINGS_ZOOM_LEVEL, CoreConstants.CONFIG.defaultZoomLevel);
  }

  /** The zoom level in per cent. */
  async getZoom(): Promise<number> {
    return percentOf(await this.getZoomLevel());
  }

  /** Applies a zoom level without storing it. */
  applyZoomLevel(level: string): void {
    document.documentElement.style.setProperty('--zoom-level', `${percentOf(level)}%`);
  }

  /** Applies the colour scheme that the user has chosen. */
  async initColorScheme(): Promise<void> {
    const { forceColorScheme } = CoreConstants.CONFIG;
    const scheme =
      forceColorScheme || (await CoreConfig.get<string>(CoreConstants.SETTINGS_COLOR_SCHEME, CoreColorScheme.LIGHT));
    this.setColorScheme(scheme as CoreColorScheme);
  }

  /** Whether a site doesn't support dark mode. */
  async isColorSchemeDisabled(siteId: string): Promise<boolean> {
    return this.isColorSchemeDisabledInSite(await CoreSites.getSite(siteId));
  }

  isColorSchemeDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('NoDelegate_DarkMode');
  }

  /** The colour schemes that the user can choose. */
  getAllowedColorSchemes(): CoreColorScheme[] {
    this.allowedColorSchemes ??= this.findAllowedColorSchemes();
    return this.allowedColorSchemes;
  }

  /** Applies a colour scheme without storing it. */
  setColorScheme(scheme: `${CoreColorScheme}`): void {
    this.colorScheme = scheme;
    const follows = scheme === CoreColorScheme.SYSTEM && this.devicePreference;
    this.toggleDarkMode(follows ? follows.matches : scheme === CoreColorScheme.DARK);
  }

  /** Emits when dark mode is switched on or off. */
  onDarkModeChange(): Observable<boolean> {
    return this.darkMode;
  }

  private toggleDarkMode(enable: boolean): void {
    if (enable === CoreDomUtils.hasModeClass('dark')) return;
    CoreDomUtils.toggleModeClass('dark', enable, { includeLegacy: true });
    this.darkMode.next(enable);
    CoreApp.setSystemUIColors();
  }

  private applySiteColorScheme(): void {
    if (this.isColorSchemeDisabledInSite()) this.setColorScheme(CoreColorScheme.LIGHT);
    else void this.initColorScheme();
  }

  private async applyStoredLooks(): Promise<void> {
    this.applyZoomLevel(await this.getZoomLevel());
    await this.initColorScheme();
  }

  private findAllowedColorSchemes(): CoreColorScheme[] {
    const { forceColorScheme } = CoreConstants.CONFIG;
    if (forceColorScheme) return [forceColorScheme as CoreColorScheme];

    const knowsDevice = window.matchMedia('(prefers-color-scheme)').media !== 'not all';
    return [CoreColorScheme.LIGHT, CoreColorScheme.DARK, ...(knowsDevice ? [CoreColorScheme.SYSTEM] : [])];
  }

  /** Converts the text size that an earlier version has stored. */
  private async upgradeFontSize(): Promise<void> {
    try {
      const size = await CoreConfig.get<number>(OLD_FONT_SIZE);
      const level = size >= 100 || size <= 70 ? 'none' : size > 90 ? 'high' : 'medium';
      await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, level);
      await CoreConfig.delete(OLD_FONT_SIZE);
    } catch {
      // no text size was stored
    }
  }
}

function percentOf(level: string): number {
  return CoreConstants.CONFIG.zoomlevels[level] ?? 100;
}

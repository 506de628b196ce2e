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
  /** As the device has it. */
  SYSTEM = 'system',
}

/** Where earlier versions kept the size of the text. */
const OLD_FONT_SIZE = 'CoreSettingsFontSize';

/** How the whole app looks: its size and its colours. */
export class CoreSettingsAppearance {
  private readonly darkMode = new Subject<boolean>();
  private colorScheme: `${CoreColorScheme}` = CoreColorScheme.LIGHT;
  private allowedColorSchemes?: CoreColorScheme[];
  /** Whether the device is in dark mode. */
  private devicePreference?: MediaQueryList;

  /** Gives the app its looks. To be called once, when it starts. */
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

  /** How large everything is shown, in percent. */
  async getZoom(): Promise<number> {
    return percentOf(await this.getZoomLevel());
  }

  /** Shows everything in this size, without storing it. */
  applyZoomLevel(level: string): void {
    document.documentElement.style.setProperty('--zoom-level', `${percentOf(level)}%`);
  }

  /** Shows the colours that the user has chosen. */
  async initColorScheme(): Promise<void> {
    const { forceColorScheme } = CoreConstants.CONFIG;
    const scheme = forceColorScheme || await CoreConfig.get<string>(CoreConstants.SETTINGS_COLOR_SCHEME, CoreColorScheme.LIGHT);
    this.setColorScheme(scheme as CoreColorScheme);
  }

  /** Whether a site shows itself in light colours only. */
  async isColorSchemeDisabled(siteId: string): Promise<boolean> {
    return this.isColorSchemeDisabledInSite(await CoreSites.getSite(siteId));
  }

  isColorSchemeDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('NoDelegate_DarkMode');
  }

  /** What the user can choose from. */
  getAllowedColorSchemes(): CoreColorScheme[] {
    this.allowedColorSchemes ??= this.findAllowedColorSchemes();
    return this.allowedColorSchemes;
  }

  /** Shows these colours, without storing it. */
  setColorScheme(scheme: `${CoreColorScheme}`): void {
    this.colorScheme = scheme;
    const follows = scheme === CoreColorScheme.SYSTEM && this.devicePreference;
    this.toggleDarkMode(follows ? follows.matches : scheme === CoreColorScheme.DARK);
  }

  /** Tells whenever dark mode goes on or off. */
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
    return [CoreColorScheme.LIGHT, CoreColorScheme.DARK, ...knowsDevice ? [CoreColorScheme.SYSTEM] : []];
  }

  /** Brings the size that an earlier version stored into today's form. */
  private async upgradeFontSize(): Promise<void> {
    try {
      const size = await CoreConfig.get<number>(OLD_FONT_SIZE);
      const level = size >= 100 || size <= 70 ? 'none' : size > 90 ? 'high' : 'medium';
      await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, level);
      await CoreConfig.delete(OLD_FONT_SIZE);
    } catch {
      // there is none
    }
  }
}

function percentOf(level: string): number {
  return CoreConstants.CONFIG.zoomlevels[level] ?? 100;
}

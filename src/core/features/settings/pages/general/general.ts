/*
 * Shows the app-wide settings and stores a setting as soon as the user changes it. The constructor
 * starts loadSettings, which fills the fields step by step, so the page holds the initial values
 * of the fields until the stored ones arrive. The change handlers take the new choice from the
 * fields, not from the event, so a field must be up to date before its handler runs. Besides
 * storing a choice, most handlers also hand it to the service that applies it to the running app.
 */
import { Component } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreAnalytics } from '@/core/services/analytics';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { CoreLang } from '@/core/services/lang';
import { CorePlatform } from '@/core/services/platform';
import { Diagnostics } from '@/core/singletons';
import { changeLanguage } from '../../classes/language-change';
import { CoreColorScheme, CoreSettingsHelper } from '../../services/settings-helper';

const NORMAL_TEXT_SIZE = 16;

interface ZoomLevel {
  value: string;
  percent: number;
  /** Size of the sample letter, in pixels. */
  style: number;
  /**
   * True for the level whose value equals selectedZoomLevel. zoomLevelChanged keeps the two in
   * step.
   */
  selected: boolean;
}

/** Settings for the language, the text size, the colours and the text editor. */
@Component({
  selector: 'page-core-app-settings-general',
  templateUrl: './general.html',
  styleUrl: './general.scss',
  standalone: false,
})
export class CoreSettingsGeneralPage {
  languages: { code: string; name: string }[] = [];
  selectedLanguage = '';
  zoomLevels: ZoomLevel[] = [];
  selectedZoomLevel = 'none';
  /** Empty when the app has only one. */
  colorSchemes: CoreColorScheme[] = [];
  /**
   * Stays at light when the build forces a scheme or the site disables the choice, because
   * loadColorSchemes then returns before it reads the stored one.
   */
  selectedScheme = CoreColorScheme.LIGHT;
  /** Whether the site only allows its own colours, so that the user can't choose. */
  colorSchemeDisabled = false;
  isAndroid = false;
  richTextEditor = true;
  debugDisplay = false;
  analyticsAvailable = false;
  analyticsEnabled = false;
  displayIframeHelp = false;

  constructor() {
    void this.loadSettings();
  }

  async languageChanged(event: Event): Promise<void> {
    consume(event);
    // Copied before the first await, so that this call keeps working with one language even if the
    // field changes meanwhile.
    const { selectedLanguage } = this;
    const previous = await CoreLang.getCurrentLanguage();
    if (selectedLanguage === previous) return;

    const isChanged = await changeLanguage(selectedLanguage, previous);
    // The field already holds the refused choice, so it is set back to the language that is still
    // in use.
    if (!isChanged) this.selectedLanguage = previous;
  }

  zoomLevelChanged(event: Event): void {
    consume(event);
    const { selectedZoomLevel } = this;
    this.zoomLevels.forEach((level) => (level.selected = level.value === selectedZoomLevel));
    CoreSettingsHelper.applyZoomLevel(selectedZoomLevel);
    void CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, selectedZoomLevel);
  }

  colorSchemeChanged(event: Event): void {
    consume(event);
    CoreSettingsHelper.setColorScheme(this.selectedScheme);
    void CoreConfig.set(CoreConstants.SETTINGS_COLOR_SCHEME, this.selectedScheme);
  }

  richTextEditorChanged(event: Event): void {
    consume(event);
    void CoreConfig.set(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, this.richTextEditor ? 1 : 0);
  }

  debugDisplayChanged(event: Event): void {
    consume(event);
    void CoreConfig.set(CoreConstants.SETTINGS_DEBUG_DISPLAY, this.debugDisplay ? 1 : 0);
    CoreDomUtils.setDebugDisplay(this.debugDisplay);
  }

  async analyticsEnabledChanged(event: Event): Promise<void> {
    consume(event);
    const { analyticsEnabled } = this;
    // Awaited before storing, so that the choice isn't saved if this call rejects.
    await CoreAnalytics.enableAnalytics(analyticsEnabled);
    void CoreConfig.set(CoreConstants.SETTINGS_ANALYTICS_ENABLED, analyticsEnabled ? 1 : 0);
  }

  openNativeSettings(event: Event): void {
    consume(event);
    Diagnostics.switchToSettings();
  }

  /**
   * The steps wait for each other. If one rejects, the fields of the later steps keep their
   * initial values.
   */
  private async loadSettings(): Promise<void> {
    const { languages, zoomlevels } = CoreConstants.CONFIG;
    this.languages = Object.entries(languages)
      .map(([code, name]) => ({ code, name }))
      .sort((a, b) => a.name.localeCompare(b.name));
    this.selectedLanguage = await CoreLang.getCurrentLanguage();

    await this.loadColorSchemes();

    this.selectedZoomLevel = await CoreSettingsHelper.getZoomLevel();
    // Needs selectedZoomLevel from the line above to mark the current level. A level of 110
    // percent gets a sample letter of 16 * 110 / 100 = 17.6, rounded to 18 pixels.
    this.zoomLevels = Object.entries(zoomlevels).map(([value, percent]) => ({
      value,
      percent,
      style: Math.round((NORMAL_TEXT_SIZE * percent) / 100),
      selected: value === this.selectedZoomLevel,
    }));

    this.richTextEditor = await CoreDomUtils.isRichTextEditorEnabled();
    // The handler stores 1 or 0, while the default is a boolean, so both are turned into a boolean
    // here.
    this.debugDisplay = !!(await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_DEBUG_DISPLAY, false));
    this.displayIframeHelp = CoreIframeUtils.shouldDisplayHelp();

    this.analyticsAvailable = CoreAnalytics.isAnalyticsAvailable();
    if (!this.analyticsAvailable) return;
    // Counts as enabled until the user has stored a choice. Without analytics in the app this
    // isn't read, and the field stays false.
    this.analyticsEnabled = !!(await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_ANALYTICS_ENABLED, true));
  }

  private async loadColorSchemes(): Promise<void> {
    if (CoreConstants.CONFIG.forceColorScheme) return;

    this.colorSchemeDisabled = CoreSettingsHelper.isColorSchemeDisabledInSite();
    if (this.colorSchemeDisabled) {
      this.colorSchemes = [CoreColorScheme.LIGHT];
      return;
    }
    this.isAndroid = CorePlatform.isAndroid();
    this.colorSchemes = CoreSettingsHelper.getAllowedColorSchemes();
    this.selectedScheme = await CoreConfig.get(CoreConstants.SETTINGS_COLOR_SCHEME, CoreColorScheme.LIGHT);
  }
}

function consume(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

import { inject, Injectable } from '@angular/core';
import { TranslateStore } from '@ngx-translate/core';
import moment from 'moment';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreAppProvider } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreSubscriptions } from '@/core/singletons/streams';
import { convertPlaceholders, parseCustomStrings } from './lang/custom-strings';
import { useDateLocale } from './lang/date-locales';
import { type CoreLangPreference, filterLanguageElements, filterLanguageTags } from './lang/multilang';
import { applyStrings, loadedTable, loadString, unloadStrings } from './lang/overlay';
import { findLanguageOfDevice, toStandardCodes } from './lang/standard-codes';
import { readLangFile } from './lang/translate-loader';
import type { CoreLangFormat, CoreLangStrings, CoreLangTable } from './lang/types';
import { ucFirst } from './text-utils/texts';

export type { CoreLangFormat, CoreLangStrings, CoreLangTable } from './lang/types';

const LANGUAGE_SETTING = 'current_language';

/** The language of the app, and the texts with which sites and their plugins replace those of the app. */
@Injectable({ providedIn: 'root' })
export class CoreLangProvider {
  protected fallbackLanguage = 'en';
  protected defaultLanguage = CoreConstants.CONFIG.default_lang || 'en';
  protected currentLanguage?: string;
  /** The texts of the current site. */
  protected customStrings: CoreLangStrings = {};
  protected customStringsRaw?: string;
  protected sitePluginsStrings: CoreLangStrings = {};

  private readonly store = inject(TranslateStore);
  private readonly logger = CoreLogger.getInstance('CoreLangProvider');

  initialize(): void {
    Translate.setFallbackLang(this.fallbackLanguage);
    Translate.use(this.defaultLanguage);

    Translate.onLangChange.subscribe(({ lang }) => {
      [document.documentElement.lang] = toStandardCodes(lang);
      document.documentElement.dir = String(Translate.instant('core.thisdirection')).includes('rtl') ? 'rtl' : 'ltr';
    });

    this.initializeCurrentLanguage().catch((error: unknown) =>
      this.logger.error('Error initializing the language', error),
    );
  }

  async initializeCurrentLanguage(): Promise<void> {
    await CorePlatform.ready();
    await this.changeCurrentLanguage(CoreAppProvider.isAutomated() ? 'en' : await this.getCurrentLanguage());
  }

  /** The current language. The format "app" writes "pt-br", and "lms" writes "pt_br", as sites do. */
  async getCurrentLanguage(format?: CoreLangFormat): Promise<string> {
    this.currentLanguage ??= await this.detectLanguage();
    return format ? this.formatLanguage(this.currentLanguage, format) : this.currentLanguage;
  }

  formatLanguage(lang: string, format: CoreLangFormat): string {
    return format === 'app' ? lang.replace('_', '-') : lang.replace('-', '_');
  }

  /**
   * Finds the language to use: the one that the user has chosen or, without that, the one in the app's configuration.
   * If there is none, the language of the device if the app supports it.
   */
  async detectLanguage(): Promise<string> {
    const { default_lang: demanded, forcedefaultlanguage, languages } = CoreConstants.CONFIG;
    const chosen = await CoreConfig.get<string>(LANGUAGE_SETTING, '');
    if (chosen) return chosen;
    if (demanded && forcedefaultlanguage) return demanded;

    // some computers add to the code ("en-US@posix") or have none ("C")
    const device = /^[a-z]{2,3}(-[a-z]{4})?(-[a-z]{2})?\b/i.exec(Translate.getBrowserCultureLang() ?? '')?.[0];
    return findLanguageOfDevice(device ?? this.defaultLanguage, Object.keys(languages)) ?? this.defaultLanguage;
  }

  /** Rejects when the language has no texts. */
  async changeCurrentLanguage(lang: string): Promise<void> {
    this.currentLanguage = lang;

    try {
      await Promise.all([useDateLocale(lang), this.reloadLanguageStrings(), CoreConfig.set(LANGUAGE_SETTING, lang)]);
    } finally {
      const changes = [
        this.loadLangStrings(this.customStrings, lang),
        this.loadLangStrings(this.sitePluginsStrings, lang),
      ];
      if (changes.includes(true)) this.refreshTexts();
    }
  }

  getDefaultLanguage(): string {
    return this.defaultLanguage;
  }

  getFallbackLanguage(): string {
    return this.fallbackLanguage;
  }

  /** The language whose texts are used when the current one doesn't have them. */
  getParentLanguage(): string | undefined {
    const key = 'core.parentlanguage';
    const parent = Translate.instant(key);
    return parent && parent !== key && parent !== this.currentLanguage ? parent : undefined;
  }

  /**
   * A text with a number, in the right singular or plural form. Each form has a key of its own: for "core.numwords",
   * the text for one word is "core.numwords:one". Russian also has ":few" and ":many".
   *
   * @param params Further values for the text. The number itself is inserted as `$a` and as `count`.
   */
  translateCount(key: string, count: number, params: Record<string, unknown> = {}): string {
    const languages = [Translate.getCurrentLang(), this.fallbackLanguage].filter((lang) => !!lang);
    const lang = languages.find((candidate) => loadedTable(this.store, candidate)?.[key] !== undefined);
    const form = lang && `${key}:${new Intl.PluralRules(toStandardCodes(lang)).select(count)}`;
    const hasForm = !!form && loadedTable(this.store, lang)?.[form] !== undefined;
    return Translate.instant(hasForm ? form : key, { $a: count, count, ...params });
  }

  /** All texts of a language. Empty if they can't be loaded. */
  async getMessages(lang: string): Promise<CoreLangTable> {
    try {
      return await this.getTranslationTable(lang);
    } catch {
      return {};
    }
  }

  async getMessage(key: string, lang: string): Promise<string | null> {
    return (await this.getMessages(lang))[key] ?? null;
  }

  /** Like `getMessages`, but rejects. */
  async getTranslationTable(lang: string): Promise<CoreLangTable> {
    if (!loadedTable(this.store, lang)) {
      const texts = await this.readLangFile(lang);
      if (!loadedTable(this.store, lang)) Translate.setTranslation(lang, texts);
    }
    return loadedTable(this.store, lang)!;
  }

  /** Reads the texts of a language from the app's files. */
  readLangFile(lang: string): Promise<CoreLangTable> {
    return readLangFile(lang);
  }

  /** Loads the texts of the current language. Missing ones are taken from its parent language. */
  async reloadLanguageStrings(): Promise<void> {
    const lang = await this.getCurrentLanguage();
    await new Promise<void>((resolve, reject) => {
      CoreSubscriptions.once(
        Translate.use(lang),
        () => resolve(),
        (error) => {
          // otherwise the translation library would answer the same error each time
          Translate.resetLang(lang);
          reject(error);
        },
      );
    });

    const parent = this.getParentLanguage();
    const table = loadedTable(this.store, lang);
    if (!parent || !table) return;
    try {
      const texts = await this.getOwnTexts(parent);
      for (const key of Object.keys(texts)) table[key] ??= texts[key];
    } catch (error) {
      // missing texts are then shown in the fallback language
      this.logger.warn(`Error loading ${parent}, the parent of ${lang}`, error);
    }
  }

  /** Uses the texts that the site has set for the app. */
  async loadCustomStringsFromSite(site: CoreSite): Promise<void> {
    const strings = site.getStoredConfig('tool_mobile_customlangstrings');
    if (strings !== undefined) this.loadCustomStrings(strings);
  }

  /** @param strings Lines of the form "key|text|language". */
  loadCustomStrings(strings: string): void {
    if (strings === this.customStringsRaw) return;
    this.clearCustomStrings();
    if (!strings) return;

    const parsed = parseCustomStrings(strings);
    for (const { key, text, lang } of parsed) {
      const covered = this.sitePluginsStrings[lang]?.[key];
      // keeps the app's own text as the original one, and not that of the other layer
      if (covered) this.unloadStrings({ [lang]: { [key]: covered } });
      this.loadString(this.customStrings, lang, key, text);
    }
    this.customStringsRaw = strings;
    if (parsed.some(({ lang }) => lang === this.currentLanguage)) this.refreshTexts();
  }

  clearCustomStrings(): void {
    this.unloadStrings(this.customStrings);
    this.customStrings = {};
    this.customStringsRaw = '';
    Object.keys(this.sitePluginsStrings).forEach((lang) => this.loadLangStrings(this.sitePluginsStrings, lang));
  }

  /** Adds the texts of a site plugin. The texts that the site has set for the app are preferred. */
  addSitePluginsStrings(lang: string, strings: CoreLangTable, prefix = ''): void {
    lang = lang.replace(/_/g, '-');
    for (const [name, text] of Object.entries(strings)) {
      const key = prefix + name;
      if (!this.customStrings[lang]?.[key])
        this.loadString(this.sitePluginsStrings, lang, key, convertPlaceholders(text));
    }
  }

  clearSitePluginsStrings(): void {
    this.unloadStrings(this.sitePluginsStrings);
    this.sitePluginsStrings = {};
  }

  getAllCustomStrings(): CoreLangStrings {
    return this.customStrings;
  }

  getAllSitePluginsStrings(): CoreLangStrings {
    return this.sitePluginsStrings;
  }

  /** Stores a text. It is shown as soon as its language is loaded. */
  loadString(strings: CoreLangStrings, lang: string, key: string, text: string): void {
    loadString(this.store, strings, lang.replace(/_/g, '-'), key, text);
  }

  /** Shows the texts of a language that are not shown yet. Answers whether there were any. */
  loadLangStrings(strings: CoreLangStrings, lang: string): boolean {
    return applyStrings(
      this.store,
      strings,
      lang,
      strings === this.sitePluginsStrings ? this.customStrings : undefined,
    );
  }

  /** Restores the app's own texts. */
  unloadStrings(strings: CoreLangStrings): void {
    unloadStrings(this.store, strings);
  }

  /** The names of the months, beginning with January, in the user's language. */
  getMonthNames(): string[] {
    return moment.months().map(ucFirst);
  }

  getMonthShortNames(): string[] {
    return moment.monthsShort().map(ucFirst);
  }

  /** The names of the days, beginning with Sunday. */
  getDayNames(): string[] {
    return moment.weekdays().map(ucFirst);
  }

  getDayShortNames(): string[] {
    return moment.weekdaysShort().map(ucFirst);
  }

  capitalize(text: string): string {
    return ucFirst(text);
  }

  /** If a text has versions in several languages, keeps only that in the user's. */
  async filterMultilang(text: string): Promise<string> {
    const preference = await this.getLanguagePreference();
    return filterLanguageTags(filterLanguageElements(text, preference), preference);
  }

  /** The languages in which the user wants to read a text, with the best one first. */
  async getLanguagePreference(): Promise<CoreLangPreference> {
    return {
      current: await this.getCurrentLanguage(),
      parent: this.getParentLanguage(),
      fallback: this.fallbackLanguage,
    };
  }

  /** The app's own texts in a language, without those of the site. */
  private getOwnTexts(lang: string): Promise<CoreLangTable> {
    const isChanged = !!this.customStrings[lang] || !!this.sitePluginsStrings[lang];
    const table = loadedTable(this.store, lang);
    return table && !isChanged ? Promise.resolve(table) : this.readLangFile(lang);
  }

  /** Shows all texts again, after they have changed. */
  private refreshTexts(): void {
    if (this.currentLanguage) this.store.setCurrentLang(this.currentLanguage);
  }
}

export const CoreLang = makeSingletonProxy(CoreLangProvider);

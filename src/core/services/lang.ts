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
import { readLangFile } from './lang/translate-loader';
import type { CoreLangFormat, CoreLangStrings, CoreLangTable } from './lang/types';
import { ucFirst } from './text-utils/texts';

export type { CoreLangFormat, CoreLangStringEntry, CoreLangStrings, CoreLangTable } from './lang/types';

const LANGUAGE_SETTING = 'current_language';

/** The language of the app, and the texts that sites and their plugins lay over it. */
@Injectable({ providedIn: 'root' })
export class CoreLangProvider {
  protected fallbackLanguage = 'en';
  protected defaultLanguage = CoreConstants.CONFIG.default_lang || 'en';
  protected currentLanguage?: string;
  /** Those of the current site. */
  protected customStrings: CoreLangStrings = {};
  protected customStringsRaw?: string;
  protected sitePluginsStrings: CoreLangStrings = {};

  private readonly store = inject(TranslateStore);
  private readonly logger = CoreLogger.getInstance('CoreLangProvider');

  initialize(): void {
    Translate.setFallbackLang(this.fallbackLanguage);
    Translate.use(this.defaultLanguage);

    Translate.onLangChange.subscribe(({ lang }) => {
      document.documentElement.lang = lang;
      document.documentElement.dir = String(Translate.instant('core.thisdirection')).includes('rtl') ? 'rtl' : 'ltr';
    });

    this.initializeCurrentLanguage().catch((error: unknown) => this.logger.error('Error initializing the language', error));
  }

  async initializeCurrentLanguage(): Promise<void> {
    await CorePlatform.ready();
    await this.changeCurrentLanguage(CoreAppProvider.isAutomated() ? 'en' : await this.getCurrentLanguage());
  }

  /** The language in use. With a format: "app" writes "pt-br", "lms" writes "pt_br" as the sites do. */
  async getCurrentLanguage(format?: CoreLangFormat): Promise<string> {
    this.currentLanguage ??= await this.detectLanguage();
    return format ? this.formatLanguage(this.currentLanguage, format) : this.currentLanguage;
  }

  formatLanguage(lang: string, format: CoreLangFormat): string {
    return format === 'app' ? lang.replace('_', '-') : lang.replace('-', '_');
  }

  /** What the user has chosen, else what the app demands, else what the device speaks if the app does, too. */
  async detectLanguage(): Promise<string> {
    const { default_lang: demanded, forcedefaultlanguage, languages } = CoreConstants.CONFIG;
    const chosen = await CoreConfig.get<string>(LANGUAGE_SETTING, '');
    if (chosen) return chosen;
    if (demanded && forcedefaultlanguage) return demanded;

    const device = (Translate.getBrowserCultureLang() ?? '').toLowerCase();
    return [device, device.split('-')[0]].find((lang) => Object.hasOwn(languages, lang)) ?? this.defaultLanguage;
  }

  /** Rejects when the language has no texts. */
  async changeCurrentLanguage(lang: string): Promise<void> {
    this.currentLanguage = lang;

    try {
      await Promise.all([useDateLocale(lang), this.reloadLanguageStrings(), CoreConfig.set(LANGUAGE_SETTING, lang)]);
    } finally {
      const changes = [this.loadLangStrings(this.customStrings, lang), this.loadLangStrings(this.sitePluginsStrings, lang)];
      if (changes.includes(true)) this.refreshTexts();
    }
  }

  getDefaultLanguage(): string {
    return this.defaultLanguage;
  }

  getFallbackLanguage(): string {
    return this.fallbackLanguage;
  }

  /** The language whose texts fill the gaps of the current one. */
  getParentLanguage(): string | undefined {
    const key = 'core.parentlanguage';
    const parent = Translate.instant(key);
    return parent && parent !== key && parent !== this.currentLanguage ? parent : undefined;
  }

  /**
   * A text that depends on a number. Its other forms have keys of their own, as many as the language needs: beside
   * "core.numwords" stands "core.numwords:one" with the text for one word, and in Russian ":few" and ":many".
   *
   * @param params What the text needs besides the number, which it gets as `$a` and as `count`.
   */
  translateCount(key: string, count: number, params: Record<string, unknown> = {}): string {
    const languages = [Translate.getCurrentLang(), this.fallbackLanguage].filter((lang) => !!lang);
    const lang = languages.find((candidate) => loadedTable(this.store, candidate)?.[key] !== undefined);
    const form = lang && `${key}:${new Intl.PluralRules(lang).select(count)}`;
    const hasForm = !!form && loadedTable(this.store, lang)?.[form] !== undefined;
    return Translate.instant(hasForm ? form : key, { $a: count, count, ...params });
  }

  /** All texts of a language; none when it can't be loaded. */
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

  /** The texts of a language as they are in the app's files. */
  readLangFile(lang: string): Promise<CoreLangTable> {
    return readLangFile(lang);
  }

  /** Loads the texts of the current language, and fills its gaps with those of its parent. */
  async reloadLanguageStrings(): Promise<void> {
    const lang = await this.getCurrentLanguage();
    await new Promise<void>((resolve, reject) => {
      CoreSubscriptions.once(Translate.use(lang), () => resolve(), (error) => {
        Translate.resetLang(lang); // else the catalogue would repeat the failure for ever
        reject(error);
      });
    });

    const parent = this.getParentLanguage();
    const table = loadedTable(this.store, lang);
    if (!parent || !table) return;
    try {
      const texts = await this.getOwnTexts(parent);
      for (const key of Object.keys(texts)) table[key] ??= texts[key];
    } catch (error) {
      this.logger.warn(`Error loading ${parent}, the parent of ${lang}`, error); // the fallback language fills the gaps
    }
  }

  /** Shows the texts that the site has for this app. */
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
      if (covered) this.unloadStrings({ [lang]: { [key]: covered } }); // so that each layer knows the app's own text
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

  /** Adds the texts of a site's plugin. Those that the site itself has for the app win. */
  addSitePluginsStrings(lang: string, strings: CoreLangTable, prefix = ''): void {
    lang = lang.replace(/_/g, '-');
    for (const [name, text] of Object.entries(strings)) {
      const key = prefix + name;
      if (!this.customStrings[lang]?.[key]) this.loadString(this.sitePluginsStrings, lang, key, convertPlaceholders(text));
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

  /** Records a text, and shows it when or once its language is loaded. */
  loadString(strings: CoreLangStrings, lang: string, key: string, text: string): void {
    loadString(this.store, strings, lang.replace(/_/g, '-'), key, text);
  }

  /** Shows the texts of a language that are not shown yet. Answers whether there were any. */
  loadLangStrings(strings: CoreLangStrings, lang: string): boolean {
    return applyStrings(this.store, strings, lang, strings === this.sitePluginsStrings ? this.customStrings : undefined);
  }

  /** Gives the catalogue its own texts back. */
  unloadStrings(strings: CoreLangStrings): void {
    unloadStrings(this.store, strings);
  }

  /** From January on, in the user's language. */
  getMonthNames(): string[] {
    return moment.months().map(ucFirst);
  }

  getMonthShortNames(): string[] {
    return moment.monthsShort().map(ucFirst);
  }

  /** From Sunday on. */
  getDayNames(): string[] {
    return moment.weekdays().map(ucFirst);
  }

  getDayShortNames(): string[] {
    return moment.weekdaysShort().map(ucFirst);
  }

  capitalize(text: string): string {
    return ucFirst(text);
  }

  /** Keeps of a text in several languages the current one. */
  async filterMultilang(text: string): Promise<string> {
    const preference = await this.getLanguagePreference();
    return filterLanguageTags(filterLanguageElements(text, preference), preference);
  }

  /** In which languages the user wants a text, the best first. */
  async getLanguagePreference(): Promise<CoreLangPreference> {
    return { current: await this.getCurrentLanguage(), parent: this.getParentLanguage(), fallback: this.fallbackLanguage };
  }

  /** The app's texts in a language, without what a site has laid over them. */
  private getOwnTexts(lang: string): Promise<CoreLangTable> {
    const isChanged = !!this.customStrings[lang] || !!this.sitePluginsStrings[lang];
    const table = loadedTable(this.store, lang);
    return table && !isChanged ? Promise.resolve(table) : this.readLangFile(lang);
  }

  /** Shows all texts anew. */
  private refreshTexts(): void {
    if (this.currentLanguage) this.store.setCurrentLang(this.currentLanguage);
  }
}

export const CoreLang = makeSingletonProxy(CoreLangProvider);

/*
 * Checks CoreLang from the choice of a language to the texts shown: detection on the device, the
 * switch of translations, dates and text direction, forms for numbers, texts of sites and plugins,
 * and filtering of texts in several languages. The translations come from the small table TEXTS
 * instead of the real files, which only the last test reads. Some tests add entries to that table,
 * and these stay for the tests after them.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateLoader, TranslateService } from '@ngx-translate/core';
import moment from 'moment';
import { of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreTimeAgoPipe } from '@/core/pipes/time-ago';
import { CoreConfig } from '@/core/services/config';
import { Translate } from '@/core/singletons';
import { useDatabases } from '@/testing/databases';
import { CoreLang, CoreLangProvider } from './lang';
import { CustomTranslateCompiler } from './lang/translate-compiler';

const TEXTS: Record<string, Record<string, string>> = {
  en: { 'core.yes': 'Yes', 'core.thisdirection': 'ltr', 'core.parentlanguage': '' },
  de: { 'core.yes': 'Ja', 'core.no': 'Nein', 'core.ago': 'vor {{$a}}' },
  'de-du': { 'core.yes': 'Klar', 'core.parentlanguage': 'de' },
  ar: { 'core.thisdirection': 'rtl' },
};

beforeEach(async () => {
  await useDatabases();
  // Hands out copies, so that changes to loaded texts don't reach TEXTS. A language without an
  // entry fails with "none", whereas readLangFile below answers an empty object for it.
  const getTranslation = (lang: string): unknown =>
    TEXTS[lang] ? of({ ...TEXTS[lang] }) : throwError(() => new Error('none'));
  TestBed.overrideProvider(TranslateLoader, { useValue: { getTranslation } });
  vi.spyOn(TestBed.inject(CoreLangProvider), 'readLangFile').mockImplementation(async (lang) => ({ ...TEXTS[lang] }));
});

const text = (key: string): string => Translate.instant(key);

// An exact match wins, as in pt-BR, and otherwise the language alone counts, as in es-AR. Chinese
// and Serbian depend on the script or region: zh-HK takes zh-tw, and sr without Latn takes sr-cr.
// The old codes iw and in become he and id. What has no match ends at en, also fil, which must not
// be cut to two letters.
it.each<[device: string, lang: string]>([
  ['pt-BR', 'pt-br'],
  ['es-AR', 'es'],
  ['DE', 'de'],
  ['en-US', 'en-us'],
  ['en-AU', 'en'],
  ['en-US@posix', 'en-us'],
  ['C', 'en'],
  ['nb-NO', 'no'],
  ['nn', 'no'],
  ['sr-Latn-RS', 'sr-lt'],
  ['sr-RS', 'sr-cr'],
  ['zh-Hant-TW', 'zh-tw'],
  ['zh-HK', 'zh-tw'],
  ['zh-Hans-SG', 'zh-cn'],
  ['pt-PT', 'pt'],
  ['uz-Cyrl', 'uz'],
  ['iw', 'he'],
  ['in-ID', 'id'],
  ['fil', 'en'],
  ['tlh', 'en'],
])('on a device that speaks %s takes %s', async (device, lang) => {
  vi.spyOn(TestBed.inject(TranslateService), 'getBrowserCultureLang').mockReturnValue(device);
  expect(await CoreLang.detectLanguage()).toBe(lang);
  await CoreConfig.set('current_language', 'fr');
  expect(await CoreLang.detectLanguage()).toBe('fr');
});

it('changes the language of everything', async () => {
  CoreLang.initialize();
  await CoreLang.initializeCurrentLanguage();
  await CoreLang.changeCurrentLanguage('de-du');
  // Only "Klar" is a text of de-du itself; "Nein" comes from its parent de. Months count from 0,
  // so 2 is March.
  expect([text('core.yes'), text('core.no'), moment.months(2)]).toEqual(['Klar', 'Nein', 'März']);
  expect([await CoreLang.getCurrentLanguage('lms'), await CoreConfig.get('current_language')]).toEqual([
    'de_du',
    'de-du',
  ]);
  expect([CoreLang.getParentLanguage(), CoreLang.getDayShortNames()[0]]).toEqual(['de', 'So.']);
  // After "vor", German needs "Tagen", while a bare duration would be "3 Tage".
  expect(new CoreTimeAgoPipe().transform(moment().subtract(3, 'days').unix())).toBe('vor 3 Tagen');

  await CoreLang.changeCurrentLanguage('ar');
  expect([document.documentElement.lang, document.documentElement.dir]).toEqual(['ar', 'rtl']);
  // The month is Arabic but the digits are European, although moment's own Arabic locale writes
  // Arabic ones.
  expect(moment('2026-12-24').format('D MMMM YYYY')).toBe('24 ديسمبر 2026');

  await CoreLang.changeCurrentLanguage('en');
  expect([document.documentElement.dir, moment.locale()]).toEqual(['ltr', 'en-gb']);
  await expect(CoreLang.changeCurrentLanguage('xx')).rejects.toThrow('none');
});

it('has the form of a text that a number asks for', async () => {
  const count = (numbers: number[], key = 'core.days'): string[] =>
    numbers.map((number) => CoreLang.translateCount(key, number));
  // Forms have to be in the table before their language is loaded, as the loader copies them.
  TEXTS['en']!['core.days'] = '{{$a}} days';
  TEXTS['en']!['core.days:one'] = '{{$a}} day';
  TEXTS['ru'] = {
    'core.days': 'дни',
    'core.days:one': '{{$a}} день',
    'core.days:few': '{{$a}} дня',
    'core.days:many': '{{$a}} дней',
  };
  CoreLang.initialize();
  await CoreLang.initializeCurrentLanguage();
  await CoreLang.changeCurrentLanguage('ru');
  // In Russian, 21 takes the same form as 1, but 11 doesn't.
  expect(count([1, 3, 11, 21])).toEqual(['1 день', '3 дня', '11 дней', '21 день']);
  TEXTS['pt'] = { 'core.days': '{{$a}} dias', 'core.days:one': '{{$a}} dia' };
  await CoreLang.changeCurrentLanguage('pt'); // in Brazil, it would be "0 dia"
  expect([...count([0, 1]), document.documentElement.lang]).toEqual(['0 dias', '1 dia', 'pt-PT']);
  await CoreLang.changeCurrentLanguage('de'); // German has no such text here
  // The English forms step in, and 21 is plural again, unlike in Russian.
  expect(count([1, 21])).toEqual(['1 day', '21 days']);
});

it('shows the texts of a site until it is left', async () => {
  await CoreLang.changeCurrentLanguage('en');
  // Lines may end in either way, and spaces around a text are dropped. The line with only two
  // parts is ignored. Texts for other languages wait: the German one until the switch below, the
  // one for pt_br as not applied under pt-br.
  CoreLang.loadCustomStrings(
    'qz.core.yes|A|en\r\ncore.yes| B |en\ncore.new|C|en\ncore.no|x\ncore.no|Nö|de\nqza.grades.x|D|pt_br',
  );
  expect(['core.yes', 'core.new', 'core.no'].map(text)).toEqual(['B', 'C', 'core.no']);
  expect(CoreLang.getAllCustomStrings()['pt-br']).toEqual({ 'core.grades.x': { value: 'D', applied: false } });

  await CoreLang.changeCurrentLanguage('de');
  expect(text('core.no')).toBe('Nö');
  CoreLang.clearCustomStrings();
  // The app's own texts are back, and core.new, which only the site had, shows its key.
  expect(['core.yes', 'core.no', 'core.new'].map(text)).toEqual(['Ja', 'Nein', 'core.new']);
  expect(await CoreLang.getMessage('core.yes', 'en')).toBe('Yes');
});

it('prefers the texts of a site to those of its plugins', async () => {
  await CoreLang.changeCurrentLanguage('en');
  CoreLang.loadCustomStrings('plugin.x.a|Site|en');
  CoreLang.addSitePluginsStrings('en', { a: 'Plugin', b: '{$a->x}/{$a->y}', c: '{{$a}}', d: 'Plugin' }, 'plugin.x.');
  // The site's text came first and still wins. Placeholders with an arrow are rewritten with a
  // dot, and those already in the app's form stay.
  expect(['plugin.x.a', 'plugin.x.b', 'plugin.x.c'].map(text)).toEqual(['Site', '{{$a.x}}/{{$a.y}}', '{{$a}}']);

  // Now the site's text comes second. It has to cover the plugin's text without losing it, as that
  // returns after clearing.
  CoreLang.loadCustomStrings('plugin.x.d|Site|en');
  expect(text('plugin.x.d')).toBe('Site');
  CoreLang.clearCustomStrings();
  expect(text('plugin.x.d')).toBe('Plugin');
  CoreLang.clearSitePluginsStrings();
  expect(text('plugin.x.d')).toBe('plugin.x.d');
});

// The name is replaced in any letter case, but only as a whole word. A text that contains an
// address stays as it is, even where the name stands outside the address.
it.each([
  ['Log in to a Kestro site', 'Log in to an Corvana site'],
  ['A KESTRO site and kestro', 'A Corvana site and Corvana'],
  ['Kestros', 'Kestros'],
  ['Kestro is at https://kestro.example', 'Kestro is at https://kestro.example'],
])('calls the platform by the name of this app: %s', (original, shown) => {
  expect(new CustomTranslateCompiler().compileTranslations({ x: original })).toEqual({ x: shown });
});

it('keeps one language of a text in several', async () => {
  await CoreLang.changeCurrentLanguage('de-du');
  const elements = '<span lang="en" class="multilang">Hi</span><span class="multilang" lang="de_DU">Hallo</span>!';
  expect(await CoreLang.filterMultilang(elements)).toBe('Hallo!');
  // The app is in de-du, so the block matches through the parent language, despite the spaces and
  // capitals.
  expect(await CoreLang.filterMultilang('{mlang en}Hi{mlang}{ mlang fr , DE }Hallo{mlang}')).toBe('Hallo');
  expect(await CoreLang.filterMultilang('{mlang en}Hi{mlang}{mlang other}?{mlang}')).toBe('?');

  // Without an entry, even an empty one, the loader would fail for this language.
  TEXTS['en-us'] = {};
  await CoreLang.changeCurrentLanguage('en-us');
  expect(await CoreLang.filterMultilang('{mlang en}Hi{mlang}{mlang fr}Salut{mlang}')).toBe('Hi');
  expect(await CoreLang.filterMultilang('{mlang en_us}Color{mlang}{mlang en}Colour{mlang}')).toBe('Color');
});

it('has texts for every language that can be chosen', async () => {
  const languages = Object.keys(CoreConstants.CONFIG.languages).filter((lang) => lang !== 'en');
  const directions = await Promise.all(
    languages.map(async (lang) => {
      const texts = (await (await fetch(`/src/assets/lang/${lang}.json`)).json()) as Record<string, string>;
      return texts['core.thisdirection'];
    }),
  );
  expect(languages.filter((_, index) => directions[index] === 'rtl')).toEqual(['ar', 'fa', 'he', 'ps']);
  // A file without a direction would pass the check above, as undefined isn't "rtl" either.
  expect(directions).not.toContain(undefined);
});

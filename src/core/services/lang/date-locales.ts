// eslint-disable-next-line @typescript-eslint/triple-slash-reference -- its files have no types
/// <reference path="./date-locales.d.ts" />
import moment from 'moment';
import 'moment/locale/en-gb';

/**
 * The name of a language in the date library (moment), or of the closest one that it has. American English is always
 * loaded.
 */
const LOCALES: Record<string, [name: string, load?: () => Promise<unknown>]> = {
  en: ['en-gb'],
  'en-us': ['en'],
  af: ['af', () => import('moment/locale/af')],
  ar: ['ar', () => import('moment/locale/ar')],
  az: ['az', () => import('moment/locale/az')],
  bg: ['bg', () => import('moment/locale/bg')],
  ca: ['ca', () => import('moment/locale/ca')],
  cs: ['cs', () => import('moment/locale/cs')],
  da: ['da', () => import('moment/locale/da')],
  de: ['de', () => import('moment/locale/de')],
  'de-du': ['de', () => import('moment/locale/de')],
  el: ['el', () => import('moment/locale/el')],
  es: ['es', () => import('moment/locale/es')],
  'es-mx': ['es-mx', () => import('moment/locale/es-mx')],
  eu: ['eu', () => import('moment/locale/eu')],
  fa: ['fa', () => import('moment/locale/fa')],
  fi: ['fi', () => import('moment/locale/fi')],
  fr: ['fr', () => import('moment/locale/fr')],
  gl: ['gl', () => import('moment/locale/gl')],
  he: ['he', () => import('moment/locale/he')],
  hi: ['hi', () => import('moment/locale/hi')],
  hr: ['hr', () => import('moment/locale/hr')],
  hsb: ['de', () => import('moment/locale/de')],
  hu: ['hu', () => import('moment/locale/hu')],
  hy: ['hy-am', () => import('moment/locale/hy-am')],
  id: ['id', () => import('moment/locale/id')],
  it: ['it', () => import('moment/locale/it')],
  ja: ['ja', () => import('moment/locale/ja')],
  km: ['km', () => import('moment/locale/km')],
  kn: ['kn', () => import('moment/locale/kn')],
  ko: ['ko', () => import('moment/locale/ko')],
  lo: ['lo', () => import('moment/locale/lo')],
  lt: ['lt', () => import('moment/locale/lt')],
  lv: ['lv', () => import('moment/locale/lv')],
  mn: ['mn', () => import('moment/locale/mn')],
  mr: ['mr', () => import('moment/locale/mr')],
  nl: ['nl', () => import('moment/locale/nl')],
  no: ['nb', () => import('moment/locale/nb')],
  pl: ['pl', () => import('moment/locale/pl')],
  ps: ['ps', () => import('moment/locale/ps')],
  pt: ['pt', () => import('moment/locale/pt')],
  'pt-br': ['pt-br', () => import('moment/locale/pt-br')],
  ro: ['ro', () => import('moment/locale/ro')],
  ru: ['ru', () => import('moment/locale/ru')],
  sl: ['sl', () => import('moment/locale/sl')],
  sq: ['sq', () => import('moment/locale/sq')],
  'sr-cr': ['sr-cyrl', () => import('moment/locale/sr-cyrl')],
  'sr-lt': ['sr', () => import('moment/locale/sr')],
  sv: ['sv', () => import('moment/locale/sv')],
  szl: ['pl', () => import('moment/locale/pl')],
  tg: ['tg', () => import('moment/locale/tg')],
  tr: ['tr', () => import('moment/locale/tr')],
  uk: ['uk', () => import('moment/locale/uk')],
  uz: ['uz-latn', () => import('moment/locale/uz-latn')],
  vi: ['vi', () => import('moment/locale/vi')],
  'zh-cn': ['zh-cn', () => import('moment/locale/zh-cn')],
  'zh-tw': ['zh-tw', () => import('moment/locale/zh-tw')],
};

/** Dates use the same digits as all other numbers in the app, even if the library has special ones for the language. */
const SAME_DIGITS = { preparse: (text: string) => text, postformat: (text: string) => text };

/**
 * The language of the latest call, shared by all calls and undefined before the first one. It
 * holds the app's code, such as "no", and not moment's name "nb".
 */
let wanted: string | undefined;

/** Sets the language of the date library. */
export async function useDateLocale(lang: string): Promise<void> {
  // Has to come before the first await. If "fr" is requested while "de" is still loading, the call
  // for "de" resumes, finds "fr" here and skips its last line.
  wanted = lang;
  // For "no" this gives "nb" and a loader, for "en" just "en-gb", which is imported above. The
  // code must be written as in the table: "pt_br" finds no entry. A language without an entry goes
  // to moment under its own code with nothing loaded, and moment keeps its present locale if it
  // knows none that fits.
  const [name, load] = LOCALES[lang] ?? [lang];
  if (load) {
    // The file registers its locale with moment when it runs, so this must be finished before the
    // locale can be changed below. If loading fails, the promise rejects and the remaining steps
    // are skipped, but the requested language stays noted.
    await load();
    // Merges the two functions into the registered locale and leaves its names and formats alone.
    // Without them, moment would write 12 as "١٢" in Arabic. Repeating this when a language is
    // chosen again gives the same result.
    moment.updateLocale(name, SAME_DIGITS);
  }
  // another language may have been chosen meanwhile
  if (wanted === lang) moment.locale(name);
}

import { Translate } from '@/core/singletons';

/**
 * What the standard calls the languages that have another code in the app. Those with a second one are unknown to many
 * browsers, and people who speak them read that as well.
 */
const CODES: Record<string, string[]> = {
  hsb: ['hsb', 'de'],
  no: ['nb'],
  pt: ['pt-PT'],
  'sr-cr': ['sr-Cyrl'],
  'sr-lt': ['sr-Latn'],
  szl: ['szl', 'pl'],
};

/**
 * A language of the app as the browser wants to have it, by default the current one. The next ones stand for it when the
 * browser doesn't know it. English is the last, or it would be the device's language.
 */
export function toStandardCodes(lang = Translate.getCurrentLang()): string[] {
  return [...(CODES[lang] ?? [lang]), 'en'].filter((code) => !!code);
}

/** By the language: each number and each duration needs it, and browsers take their time to answer. */
const knownCodes = new Map<string, string | undefined>();

/**
 * The code with which the browser writes in the current language. There is none when it would do so in English: Chromium
 * lacks many languages, and of some it has only empty tables.
 */
export function findKnownCode(): string | undefined {
  const isKnown = (code: string): boolean =>
    !!Intl.DateTimeFormat.supportedLocalesOf(code).length &&
    !/^M\d/.test(new Intl.DateTimeFormat(code, { month: 'long' }).format());
  const language = Translate.getCurrentLang();
  if (!knownCodes.has(language)) knownCodes.set(language, toStandardCodes(language).slice(0, -1).find(isKnown));
  return knownCodes.get(language);
}

/**
 * The language of the app that is closest to that of a device. People in Hong Kong ("zh-HK"), for example, read the same
 * characters as those in Taiwan.
 */
export function findLanguageOfDevice(device: string, languages: string[]): string | undefined {
  const toScript = (code: string): string => {
    const { language, script } = new Intl.Locale(code).maximize();
    return `${language}-${script}`;
  };
  const { language } = new Intl.Locale(device); // also has the new code where a device still uses the old one, as "iw"
  const script = toScript(language === 'nn' ? 'nb' : device); // the other Norwegian
  return (
    languages.find((code) => code === device.toLowerCase()) ??
    languages.find((code) => toScript(toStandardCodes(code)[0]) === script) ??
    languages.find((code) => code === language)
  );
}

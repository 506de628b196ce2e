import type { SafeUrl } from '@angular/platform-browser';
import { DomSanitizer } from '@/core/singletons';
import { deviceProfile } from '@/device';
import { hasRefusedCharacters } from '@/protocol';
import { toStandardCodes } from '../lang/standard-codes';

export function replaceNewLines(text: string, replacement: string): string {
  return text.replace(/\r\n|\r|\n/g, () => replacement);
}

/** Shortens a text to a number of characters. If possible, it is cut between two words. */
export function shortenText(text: string, length: number): string {
  const characters = Array.from(text);
  if (characters.length <= length) return text;

  const cut = characters.slice(0, Math.max(length - 1, 0)).join('');
  const lastBlank = cut.lastIndexOf(' ');
  return `${(lastBlank > 0 ? cut.slice(0, lastBlank) : cut).trimEnd()}…`;
}

export function substrReplace(text: string, replacement: string, start: number, length: number): string {
  return text.slice(0, start) + replacement + text.slice(start + length);
}

export function ucFirst(text: string): string {
  // in Turkish and Azerbaijani, "i" becomes "İ"; in Greek, a letter would lose its accent
  const [code] = toStandardCodes();
  return text.charAt(0).toLocaleUpperCase(code === 'el' ? 'en' : code) + text.slice(1);
}

/** A text as it is searched: people seldom type its accents and capital letters. */
export function toSearchable(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
}

/** Escapes a text for use in a regular expression. */
export function escapeForRegex(text?: string): string {
  return (text ?? '').replace(/[.*+?^${}()|[\]\\/-]/g, '\\$&');
}

export function addEndingSlash(text: string): string {
  return text.endsWith('/') ? text : `${text}/`;
}

/**
 * Replaces characters that file names can't have by "_". The names of stored files are made with this function, so its
 * result must not change.
 */
export function removeSpecialCharactersForFiles(text: string): string {
  return text.replace(/[\p{Cc}"#%*/:<>?\\|]+/gu, '_');
}

/** Replaces names in double square brackets by their values. */
export function replaceArguments(text: string, values: Record<string, string> = {}, encoding?: 'uri'): string {
  return text.replace(/\[\[([^[\]]+)\]\]/g, (placeholder, name: string) => {
    if (!Object.hasOwn(values, name)) return placeholder;
    return encoding === 'uri' ? encodeURIComponent(values[name]) : values[name];
  });
}

/** A link that shows an address on a map. */
export function buildAddressURL(address: string): SafeUrl {
  const url = deviceProfile() === 'android' ? 'geo:0,0?q=' : 'https://maps.google.com?q=';
  return DomSanitizer.bypassSecurityTrustUrl(url + encodeURIComponent(address));
}

/** As the standard function, but answers an invalid text unchanged. */
export function decodeURIComponent(text: string): string {
  try {
    return globalThis.decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** As the standard function, but answers an invalid text unchanged. */
export function decodeURI(text: string): string {
  try {
    return globalThis.decodeURI(text);
  } catch {
    return text;
  }
}

/** Whether there is a text in the data with characters that some databases of sites can't store, such as emojis. */
export function hasUnicodeData(data: unknown): boolean {
  if (typeof data === 'string') return hasRefusedCharacters(data);
  return typeof data === 'object' && data !== null && Object.values(data).some(hasUnicodeData);
}

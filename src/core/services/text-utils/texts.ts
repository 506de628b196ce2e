import type { SafeUrl } from '@angular/platform-browser';
import { DomSanitizer } from '@/core/singletons';
import { deviceProfile } from '@/device';
import { hasRefusedCharacters } from '@/protocol';

export function replaceNewLines(text: string, replacement: string): string {
  return text.replace(/\r\n|\r|\n/g, () => replacement);
}

/** At most so many characters, cut at a blank where possible. */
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
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** The text as a pattern that matches it literally. */
export function escapeForRegex(text?: string): string {
  return (text ?? '').replace(/[.*+?^${}()|[\]\\/-]/g, '\\$&');
}

export function addEndingSlash(text: string): string {
  return text.endsWith('/') ? text : `${text}/`;
}

/** The text with "_" for what file names can't hold. Names of stored files are built with it, so it must not change. */
export function removeSpecialCharactersForFiles(text: string): string {
  return text.replace(/[\p{Cc}"#%*/:<>?\\|]+/gu, '_');
}

/** Puts values in the place of their names, which stand in double square brackets. */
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

/** Like the function of the platform, but a malformed text comes back as it is. */
export function decodeURIComponent(text: string): string {
  try {
    return globalThis.decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Like the function of the platform, but a malformed text comes back as it is. */
export function decodeURI(text: string): string {
  try {
    return globalThis.decodeURI(text);
  } catch {
    return text;
  }
}

/** Whether a text among the data holds characters that a site's database may refuse. */
export function hasUnicodeData(data: unknown): boolean {
  if (typeof data === 'string') return hasRefusedCharacters(data);
  return typeof data === 'object' && data !== null && Object.values(data).some(hasUnicodeData);
}

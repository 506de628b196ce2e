import { CoreUrlUtils } from '@/core/services/url-utils';

/**
 * Matches the texts in styles that a browser has read. Those after "url(" are addresses; others may be shown as they are.
 */
const TEXTS = /(url\()?(["'])([^\\\n\r\f]*?)\2/g;
/**
 * Matches what, outside of these texts, can change where they begin and end: other quotes, escaped characters, comments,
 * and values that stand elsewhere, as in "var(--a)".
 */
const UNCLEAR = /["'\\]|\/\*|--|attr\(/i;

/**
 * Replaces the addresses of images in an element's `style` attribute.
 *
 * @param getAddress Finds the new address. If it fails for one image, the style stays unchanged.
 */
export async function replaceAddressesInStyle(
  element: Element,
  getAddress: (url: string) => Promise<string>,
): Promise<void> {
  const style = (element as HTMLElement).style?.cssText ?? '';
  const found: string[] = [];
  replaceAddresses(style, (url) => {
    if (!CoreUrlUtils.isLocalFileUrl(url)) found.push(url);
    return url;
  });
  const urls = new Map(found.reverse().map((url) => [url.toLowerCase(), url]));
  if (!urls.size) return;

  const entries = await Promise.all(Array.from(urls, async ([key, url]) => [key, await getAddress(url)] as const));
  const addresses = new Map(entries);
  element.setAttribute(
    'style',
    replaceAddresses(style, (url) => addresses.get(url.toLowerCase()) ?? url),
  );
}

/**
 * Only replaces whole addresses. If one stood within that of another server, that server would get the user's token with
 * it.
 */
function replaceAddresses(style: string, replace: (url: string) => string): string {
  if (UNCLEAR.test(style.replace(TEXTS, ''))) return style;
  return style.replace(TEXTS, (text: string, start: string | undefined, quote: string, url: string) =>
    start && /^https?:\/\//i.test(url) ? start + quote + replace(url) + quote : text,
  );
}

import { CoreUrlUtils } from '@/core/services/url-utils';

const ADDRESS = /https?:\/\/[^"') ;]+/gi;

/**
 * Gives the pictures in an element's own style other addresses.
 *
 * @param getAddress Finds the address to use. When it fails for one, the style stays as it is.
 */
export async function replaceAddressesInStyle(element: Element, getAddress: (url: string) => Promise<string>): Promise<void> {
  const style = element.getAttribute('style') ?? '';
  const found = (style.match(ADDRESS) ?? []).filter((url) => !CoreUrlUtils.isLocalFileUrl(url));
  const urls = new Map(found.reverse().map((url) => [url.toLowerCase(), url]));
  if (!urls.size) return;

  const entries = await Promise.all(Array.from(urls, async ([key, url]) => [key, await getAddress(url)] as const));
  const addresses = new Map(entries);
  element.setAttribute('style', style.replace(ADDRESS, (url) => addresses.get(url.toLowerCase()) ?? url));
}

import { CoreUrlUtils } from '@/core/services/url-utils';

const ADDRESS = /https?:\/\/[^"') ;]+/gi;

/**
 * Replaces the addresses of images in an element's `style` attribute.
 *
 * @param getAddress Finds the new address. If it fails for one image, the style stays unchanged.
 */
export async function replaceAddressesInStyle(
  element: Element,
  getAddress: (url: string) => Promise<string>,
): Promise<void> {
  const style = element.getAttribute('style') ?? '';
  const found = (style.match(ADDRESS) ?? []).filter((url) => !CoreUrlUtils.isLocalFileUrl(url));
  const urls = new Map(found.reverse().map((url) => [url.toLowerCase(), url]));
  if (!urls.size) return;

  const entries = await Promise.all(Array.from(urls, async ([key, url]) => [key, await getAddress(url)] as const));
  const addresses = new Map(entries);
  element.setAttribute(
    'style',
    style.replace(ADDRESS, (url) => addresses.get(url.toLowerCase()) ?? url),
  );
}

import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';

/**
 * Opens what a row of a block leads to, in the app if possible. The tap doesn't count for the elements around the row.
 *
 * @param url The address as it is written in HTML, so "&" may be "&amp;".
 */
export async function openLink(event: Event, url: string): Promise<void> {
  event.preventDefault();
  event.stopPropagation();

  const loading = CoreDomUtils.startModalLoading();
  try {
    await CoreSites.visitLink(CoreTextUtils.decodeHTMLEntities(url));
  } finally {
    await loading.dismiss();
  }
}

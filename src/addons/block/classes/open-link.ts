import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';

/**
 * Opens what a row of a block leads to, in the app if possible, and nothing that lies behind it.
 *
 * @param url As it stands in HTML.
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

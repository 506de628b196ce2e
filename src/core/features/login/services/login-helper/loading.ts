import { CoreDomUtils } from '@/core/services/dom-utils';

/**
 * Covers the page with a loading dialog until something is done. The work doesn't wait for the dialog, and when it is quick there is none.
 *
 * @param text Key of the dialog's text, when it isn't "Loading".
 */
export async function whileLoading<T>(work: () => Promise<T>, text?: string): Promise<T> {
  const shown = CoreDomUtils.showModalLoading(text, !!text);
  const loading = CoreDomUtils.activeLoadingModals.at(-1);
  try {
    return await work();
  } finally {
    await (loading ?? await shown).dismiss();
  }
}

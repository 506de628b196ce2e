import { CoreDomUtils } from '@/core/services/dom-utils';

/**
 * Covers the page with a loading dialog until something is done. That doesn't wait for the dialog to come in.
 *
 * @param text Key of the dialog's text, when it isn't "Loading".
 */
export async function whileLoading<T>(work: () => Promise<T>, text?: string): Promise<T> {
  const loading = CoreDomUtils.showModalLoading(text, !!text);
  try {
    return await work();
  } finally {
    await (await loading).dismiss();
  }
}

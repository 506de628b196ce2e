import { CoreDomUtils } from '@/core/services/dom-utils';

/**
 * Shows a loading dialog until some work is done. The work begins at once, and if it is quick, there is no dialog.
 *
 * @param text Key of the dialog's text, when it isn't "Loading".
 */
export async function whileLoading<T>(work: () => Promise<T>, text?: string): Promise<T> {
  const shown = CoreDomUtils.showModalLoading(text, !!text);
  const loading = CoreDomUtils.activeLoadingModals.at(-1);
  try {
    return await work();
  } finally {
    await (loading ?? (await shown)).dismiss();
  }
}

import { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

/** Blocks the screen while something goes on. The caller dismisses the dialog, whatever happens. */
export async function showModalLoading(text?: string, needsTranslate?: boolean): Promise<CoreIonLoadingElement> {
  const loading = createModalLoading(text, needsTranslate);
  await loading.present();
  return loading;
}

/** The same for what is quick most of the time: it need not wait for the dialog, which never shows when it is dismissed within a moment. */
export function startModalLoading(text?: string, needsTranslate?: boolean): CoreIonLoadingElement {
  const loading = createModalLoading(text, needsTranslate);
  void loading.present();
  return loading;
}

function createModalLoading(text?: string, needsTranslate?: boolean): CoreIonLoadingElement {
  const { activeLoadingModals } = CoreDomUtils;
  const loading = new CoreIonLoadingElement(text && !needsTranslate ? text : Translate.instant(text || 'core.loading'));

  loading.onDismiss(() => {
    const index = activeLoadingModals.indexOf(loading);
    if (index >= 0) activeLoadingModals.splice(index, 1);
  });
  activeLoadingModals.push(loading);
  return loading;
}

/**
 * Runs an operation behind a loading dialog. Shows its error and answers null when it fails.
 *
 * @param defaultError What to show of an error without a message: a text, or the key of one.
 */
export async function showOperationModals<T>(
  text: string, needsTranslate: boolean, operation: () => Promise<T>, defaultError?: string,
): Promise<T | null> {
  const loading = await CoreDomUtils.showModalLoading(text, needsTranslate);
  try {
    return await operation();
  } catch (error) {
    void (defaultError ? CoreDomUtils.showErrorModalDefault(error, defaultError, true) : CoreDomUtils.showErrorModal(error));
    return null;
  } finally {
    await loading.dismiss();
  }
}

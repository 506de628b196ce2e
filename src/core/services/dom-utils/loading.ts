import { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

/**
 * Shows a loading dialog. The caller has to close it in any case, also after an error. If that is done within a moment,
 * the dialog never appears. Nobody waits for it: until the work has begun, nothing of it is on the device.
 */
export function startModalLoading(text?: string, needsTranslate?: boolean): CoreIonLoadingElement {
  const { activeLoadingModals } = CoreDomUtils;
  const loading = new CoreIonLoadingElement(text && !needsTranslate ? text : Translate.instant(text || 'core.loading'));

  loading.onDismiss(() => {
    const index = activeLoadingModals.indexOf(loading);
    if (index >= 0) activeLoadingModals.splice(index, 1);
  });
  activeLoadingModals.push(loading);
  void loading.present();
  return loading;
}

/** The same as a promise, which plugins of sites wait for. */
export async function showModalLoading(text?: string, needsTranslate?: boolean): Promise<CoreIonLoadingElement> {
  return startModalLoading(text, needsTranslate);
}

/**
 * Runs a function while a loading dialog is shown. If it fails, shows the error and answers null.
 *
 * @param defaultError The message for errors that don't have one: a text, or the key of one.
 */
export async function showOperationModals<T>(
  text: string,
  needsTranslate: boolean,
  operation: () => Promise<T>,
  defaultError?: string,
): Promise<T | null> {
  const loading = await CoreDomUtils.showModalLoading(text, needsTranslate);
  try {
    return await operation();
  } catch (error) {
    void (defaultError
      ? CoreDomUtils.showErrorModalDefault(error, defaultError, true)
      : CoreDomUtils.showErrorModal(error));
    return null;
  } finally {
    await loading.dismiss();
  }
}

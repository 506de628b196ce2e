import { CoreConstants } from '@/core/constants';
import type { AlertButton, ToastOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { ToastController, Translate } from '@/core/singletons';
import { ToastDuration } from './constants';
import { presentAboveFooters } from './footers';
import { toSafeMessage } from './messages';

const DEFAULT_DURATION = 2000;

/** Options of a toast. The duration is a number of milliseconds, or a name in the app's configuration. */
export interface CoreToastOptions extends Omit<ToastOptions, 'duration'> {
  duration?: ToastDuration | number;
}

/** Shows a short notice at the bottom of the screen. */
export function showToast(
  text?: string,
  needsTranslate?: boolean,
  duration: ToastDuration | number = ToastDuration.SHORT,
  cssClass = '',
): Promise<HTMLIonToastElement> {
  const message = needsTranslate && text ? Translate.instant(text) : text;
  return CoreDomUtils.showToastWithOptions({ message, duration, cssClass, position: 'bottom' });
}

export async function showToastWithOptions({
  duration = DEFAULT_DURATION,
  message,
  position = 'bottom',
  ...options
}: CoreToastOptions): Promise<HTMLIonToastElement> {
  const milliseconds = CoreConstants.CONFIG.toastDurations[duration] ?? duration;
  const toast = await ToastController.create({
    position,
    ...options,
    message: toSafeMessage(message),
    duration: milliseconds,
  });
  if (position === 'bottom') await presentAboveFooters(toast);
  else await toast.present();
  return toast;
}

/** Tells the user to install another app, with a button that opens the store. Ends when the message is closed. */
export async function showDownloadAppNoticeModal(message: string, storeLink?: string): Promise<void> {
  const buttons: AlertButton[] = [{ text: Translate.instant('core.ok'), role: 'cancel' }];
  if (storeLink) {
    buttons.push({
      text: Translate.instant('core.download'),
      handler: () => void CoreUtils.openInBrowser(storeLink, { showBrowserWarning: false }),
    });
  }

  const alert = await CoreDomUtils.showAlertWithOptions({ message, buttons });
  await alert.onDidDismiss();
}

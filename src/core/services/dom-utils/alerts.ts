import { Md5 } from 'ts-md5';
import type { AlertOptions } from '@/core/ionic';
import { AlertController, Translate } from '@/core/singletons';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { textOf, toSafeMessage } from './messages';

/** Since this version, sites select the languages in texts themselves. For older ones, the app does that. */
const FIRST_VERSION_FILTERING_TEXTS = '3.7';

/**
 * Shows an alert. If the same one is open already, that one is answered. Loading dialogs are hidden meanwhile.
 *
 * @param autocloseTime Time after which the alert closes by itself, as if the user had cancelled. In milliseconds.
 */
export function showAlertWithOptions(options: AlertOptions = {}, autocloseTime = 0): Promise<HTMLIonAlertElement> {
  const { displayedAlerts } = CoreDomUtils;
  const key = alertKey(options);
  const shown = displayedAlerts.get(key);
  if (shown) return shown;

  // stored before the alert exists, so that two calls in a row only open one
  const alert = openAlert(options, displayedAlerts.size === 0, () => forgetAlert(key));
  displayedAlerts.set(key, alert);
  alert.then(
    (element) => closeLater(element, options, autocloseTime),
    () => forgetAlert(key),
  );
  return alert;
}

/** Whether an alert with this header and message is open. */
export function isAlertDisplayed(options: AlertOptions): boolean {
  return CoreDomUtils.displayedAlerts.has(alertKey(options));
}

/** Shows a message with one button. */
export function showAlert(
  header?: string,
  message?: string,
  buttonText?: string,
  autocloseTime?: number,
): Promise<HTMLIonAlertElement> {
  return CoreDomUtils.showAlertWithOptions(
    { header, message, buttons: [buttonText || Translate.instant('core.ok')] },
    autocloseTime,
  );
}

/** Like `showAlert`, for the keys of texts. */
export function showAlertTranslated(
  header?: string,
  message?: string,
  buttonText?: string,
  autocloseTime?: number,
): Promise<HTMLIonAlertElement> {
  const translate = (key?: string): string | undefined => key && Translate.instant(key);
  return CoreDomUtils.showAlert(translate(header), translate(message), translate(buttonText), autocloseTime);
}

function alertKey({ header, message }: AlertOptions): string {
  return Md5.hashStr(`${header || ''}#${textOf(message)}`);
}

async function openAlert(options: AlertOptions, first: boolean, onDismissed: () => void): Promise<HTMLIonAlertElement> {
  let { message } = options;
  const hasHTML = CoreTextUtils.hasHTMLTags(textOf(message));
  if (hasHTML && !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan(FIRST_VERSION_FILTERING_TEXTS)) {
    message = await CoreLang.filterMultilang(textOf(message));
  }

  const alert = await AlertController.create({ ...options, message: toSafeMessage(message) });
  if (!options.header && !options.subHeader) nameByMessage(alert);
  if (first) await Promise.all([...CoreDomUtils.activeLoadingModals].reverse().map((loading) => loading.pause(true)));

  alert.onDidDismiss().then(onDismissed, onDismissed);
  alert.present().then(() => {
    const text = hasHTML && alert.querySelector<HTMLElement>('.alert-message');
    if (text) CoreDomUtils.treatAnchors(text);
  }, onDismissed);
  return alert;
}

/** If a dialog has no title, its message is used as its name for screen readers. */
function nameByMessage(alert: HTMLIonAlertElement): void {
  const dialog = alert.querySelector('.alert-wrapper');
  const message = dialog?.getAttribute('aria-describedby');
  if (!message) return;
  dialog!.setAttribute('aria-labelledby', message);
  dialog!.removeAttribute('aria-describedby');
}

function forgetAlert(key: string): void {
  const { displayedAlerts, activeLoadingModals } = CoreDomUtils;
  if (!displayedAlerts.delete(key) || displayedAlerts.size) return;
  activeLoadingModals.forEach((loading) => void loading.resume());
}

function closeLater(alert: HTMLIonAlertElement, { buttons }: AlertOptions, time: number): void {
  if (time <= 0) return;
  setTimeout(async () => {
    // the user has closed the alert before
    if (!(await alert.dismiss())) return;
    for (const button of buttons ?? []) {
      if (typeof button === 'object' && button.role === 'cancel' && button.handler)
        return void button.handler(undefined);
    }
  }, time);
}

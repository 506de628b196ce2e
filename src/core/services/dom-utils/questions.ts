import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import type { AlertButton, AlertInput, AlertOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { AlertController, Translate } from '@/core/singletons';
import { whileComing } from '@/core/singletons/coming-overlays';
import { toSafeMessage } from './messages';

type Resolve<T> = (value: T) => void;
type Reject = (reason?: unknown) => void;

/** A button of a prompt. Without a handler, it resolves the prompt with the entered value. */
export interface CorePromptButton<T = unknown> extends Omit<AlertButton, 'handler'> {
  /** @param data All values of the alert. */
  handler?: (data: unknown, resolve: Resolve<T>, reject: Reject) => boolean | void | Promise<boolean | void>;
}

export interface CorePromptButtonTexts {
  okText?: string;
  cancelText?: string;
}

/** Asks for a confirmation. Rejects with a `CoreCanceledError` when the user cancels. */
export function showConfirm<T = unknown>(
  message: string,
  header?: string,
  okText?: string,
  cancelText?: string,
  options: AlertOptions = {},
): Promise<T> {
  return ask<T>({ ...options, header, message }, (resolve, reject) => [
    {
      text: cancelText || Translate.instant('core.cancel'),
      role: 'cancel',
      handler: () => reject(new CoreCanceledError('')),
    },
    { text: okText || Translate.instant('core.ok'), handler: resolve },
  ]);
}

/**
 * Asks before something is deleted. Rejects with a `CoreCanceledError` when the user cancels.
 *
 * @param message Key of the question.
 */
export function showDeleteConfirm<T = unknown>(
  message = 'core.areyousure',
  params?: Record<string, unknown>,
  options: AlertOptions = {},
): Promise<T> {
  return ask<T>({ ...options, message: Translate.instant(message, params) }, (resolve, reject) => [
    { text: Translate.instant('core.cancel'), role: 'cancel', handler: () => reject(new CoreCanceledError('')) },
    { text: Translate.instant('core.delete'), role: 'destructive', handler: resolve },
  ]);
}

/** Asks for a value. Rejects without an error when the user cancels. */
export function showPrompt<T = string>(
  message: string,
  header?: string,
  placeholder = Translate.instant('core.login.password'),
  type: AlertInput['type'] = 'password',
  buttons: CorePromptButton<T>[] | CorePromptButtonTexts = {},
  options: AlertOptions = {},
): Promise<T> {
  const input: AlertInput = { name: 'promptinput', placeholder, label: placeholder, type };
  if (type === 'checkbox' || type === 'radio') input.value = true;

  const valueOf = (data: unknown): T => {
    if (type === 'radio') return data as T;
    return type === 'checkbox' ? (data as T[])[0] : (data as { promptinput: T }).promptinput;
  };

  return ask<T>({ ...options, header, message, inputs: [input] }, (resolve, reject) => {
    if (Array.isArray(buttons) && buttons.length) {
      return buttons.map(({ handler, ...button }) => ({
        ...button,
        handler: (data: unknown) => (handler ? handler(data, resolve, reject) : resolve(valueOf(data))),
      }));
    }
    const { okText, cancelText } = buttons as CorePromptButtonTexts;
    return [
      { text: cancelText || Translate.instant('core.cancel'), role: 'cancel', handler: () => reject() },
      { text: okText || Translate.instant('core.ok'), handler: (data: unknown) => resolve(valueOf(data)) },
    ];
  });
}

/** Asks for a longer text. Answers nothing when the user cancels. */
export async function showTextareaPrompt(
  header: string,
  message: string,
  buttons: (string | AlertButton)[],
  placeholder?: string,
): Promise<string | undefined> {
  const name = 'textarea-prompt';
  const creating = AlertController.create({
    header,
    message: toSafeMessage(message),
    inputs: [{ name, type: 'textarea', placeholder }],
    buttons,
  });
  await whileComing(creating.then((created) => created.present()));
  const alert = await creating;
  const { data, role } = await alert.onWillDismiss<{ values?: Record<string, string> }>();
  return role === 'cancel' ? undefined : data?.values?.[name];
}

function ask<T>(options: AlertOptions, buttonsFor: (resolve: Resolve<T>, reject: Reject) => AlertButton[]): Promise<T> {
  // If the same question is open already, its buttons only answer the first caller.
  if (CoreDomUtils.isAlertDisplayed(options)) return Promise.reject(new CoreCanceledError(''));

  if (!options.header) options.cssClass = [options.cssClass ?? [], 'core-nohead'].flat();
  return new Promise<T>((resolve, reject) => {
    CoreDomUtils.showAlertWithOptions({ ...options, buttons: buttonsFor(resolve, reject) })
      .then(async (alert) => {
        const { role } = await alert.onDidDismiss();
        if (role === 'backdrop') reject(new CoreCanceledError('')); // the alert may have been closed without a button
      })
      .catch(reject);
  });
}

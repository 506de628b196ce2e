import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreErrorInfoComponent } from '@/core/components/error-info/error-info';
import { CoreUserSupport } from '@/core/features/user/services/support';
import type { AlertButton, AlertOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';

const logger = CoreLogger.getInstance('CoreDomUtils');

const DETAILS_CLASS = 'core-error-info-container';

/** Matches a token in a message: as a parameter of an address, or as a property in JSON. */
const TOKEN = /token\\?"?[=|:]\\?"?(\w+)/gi;

/** The properties of errors that the dialog uses. */
interface ErrorForDialog {
  title?: string;
  buttons?: (string | AlertButton)[];
  debuginfo?: string;
  backtrace?: string;
}

/**
 * Shows an error. Answers null when nothing is shown, because the user has cancelled or has seen the error already.
 *
 * @param needsTranslate Whether `error` is the key of a text.
 */
export async function showErrorModal(
  error: unknown,
  needsTranslate?: boolean,
  autocloseTime?: number,
): Promise<HTMLIonAlertElement | null> {
  if (isCanceledError(error)) return null;
  const message = CoreDomUtils.getErrorMessage(error, needsTranslate);
  if (message === null) return null;

  const { title, buttons } = typeof error === 'object' ? (error as ErrorForDialog) : {};
  const header = title || headerFor(message);
  const options: AlertOptions = { header, message, buttons: buttons ?? buttonsFor(error, header) };
  if (isNetworkError(message, error)) options.cssClass = 'core-alert-network-error';

  const details = !buttons && error instanceof CoreSiteError ? error.errorDetails : undefined;
  if (details) options.message = `<p>${message}</p><div class="${DETAILS_CLASS}"></div>`;

  const alert = await CoreDomUtils.showAlertWithOptions(options, autocloseTime);
  const container = details && alert.querySelector(`.${DETAILS_CLASS}`);
  // added after the alert was created, as Ionic 9.0.5 removes the checkbox that opens the details from messages
  if (container) container.innerHTML = CoreErrorInfoComponent.render(details, (error as CoreSiteError).errorcode);
  return alert;
}

/** Shows an error. If it has no message for the user, shows the default one. */
export async function showErrorModalDefault(
  error: unknown,
  defaultError: unknown,
  needsTranslate = false,
  autocloseTime?: number,
): Promise<HTMLIonAlertElement | null> {
  if (isCanceledError(error) || isSilentError(error)) return null;
  const isFault = isFaultOfCode(error);
  if (isFault) logger.error('Something unexpected', error);
  const hasMessage = !isFault && !!CoreTextUtils.getErrorMessageFromError(error);
  return CoreDomUtils.showErrorModal(hasMessage ? error : defaultError, needsTranslate, autocloseTime);
}

/** Shows the first warning of a site's answer. */
export function showErrorModalFirstWarning(
  warnings: unknown[] | undefined,
  defaultError: unknown,
  needsTranslate?: boolean,
  autocloseTime?: number,
): Promise<HTMLIonAlertElement | null> {
  return CoreDomUtils.showErrorModalDefault(warnings?.[0], defaultError, needsTranslate, autocloseTime);
}

/** The message of an error as HTML. Null when it isn't to be shown. */
export function getErrorMessage(error: unknown, needsTranslate?: boolean): string | null {
  if (typeof error === 'string') return needsTranslate ? Translate.instant(error) : error;
  if (!error || isSilentError(error)) return null;

  const { debuginfo, backtrace } = error as ErrorForDialog;
  const debugging = CoreDomUtils.debugDisplay;
  if (debugging) console.error(error);

  const message = CoreTextUtils.getErrorMessageFromError(error);
  if (!message) return CoreTextUtils.escapeHTML(hideTokens([JSON.stringify(error)])[0]);

  const [text, ...extra] = hideTokens([message, ...(debugging ? [debuginfo, backtrace] : [])]);
  return (
    (needsTranslate ? Translate.instant(text) : text) +
    extra
      .filter((part) => part)
      .map((part) => `<br><br>${CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(part, false), '<br>')}`)
      .join('')
  );
}

/** Whether the error says that there is no connection. */
export function isNetworkError(message: string, error?: unknown): boolean {
  return (
    error instanceof CoreNetworkError ||
    ['core.networkerrormsg', 'core.fileuploader.errormustbeonlinetoupload'].some(
      (key) => message === Translate.instant(key),
    )
  );
}

/** Whether the message says that a site cannot be reached. */
export function isSiteUnavailableError(message: string): boolean {
  const placeholder = 'SITEURLPLACEHOLDER';
  const pattern = CoreTextUtils.escapeForRegex(Translate.instant('core.siteunavailablehelp', { site: placeholder }));
  return new RegExp(pattern.replace(placeholder, '.*')).test(message);
}

/** Whether the user cancelled. */
export function isCanceledError(error: unknown): error is CoreCanceledError {
  return error instanceof CoreCanceledError;
}

/** Whether the error must not be shown, as the user has seen it already, or a page opens that explains it. */
export function isSilentError(error: unknown): boolean {
  return error instanceof CoreSilentError || getErrorCode(error) === 'sitepolicynotagreed';
}

/** Whether the error is a fault in the app or the browser. Its message is written for developers. */
function isFaultOfCode(error: unknown): boolean {
  return [TypeError, RangeError, ReferenceError].some((type) => error instanceof type);
}

/** Removes tokens from all texts. A token that is found in one of them is removed from the others, too. */
function hideTokens(texts: (string | undefined)[]): string[] {
  const all = texts.map((text) => text ?? '');
  const tokens = all.flatMap((text) => [...text.matchAll(TOKEN)].map(([, token]) => token));
  return all.map((text) => tokens.reduce((hidden, token) => hidden.replaceAll(token, 'secret'), text));
}

function headerFor(message: string): string {
  if (message === Translate.instant('core.sitenotfoundhelp')) return Translate.instant('core.cannotconnect');
  if (!isSiteUnavailableError(message)) return Translate.instant('core.error');
  return Translate.instant(CoreSites.isLoggedIn() ? 'core.connectionlost' : 'core.cannotconnect');
}

function buttonsFor(error: unknown, header: string): (string | AlertButton)[] {
  const ok = Translate.instant('core.ok');
  if (!(error instanceof CoreSiteError) || !error.supportConfig?.canContactSupport()) return [ok];

  const { supportConfig, errorcode = '', errorDetails = '' } = error;
  return [
    ok,
    {
      text: Translate.instant('core.contactsupport'),
      handler: () =>
        void CoreUserSupport.contact({ supportConfig, subject: header, message: `${errorcode}\n\n${errorDetails}` }),
    },
  ];
}

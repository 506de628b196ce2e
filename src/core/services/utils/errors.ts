import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { TransferError } from '@/device/files/errors';
import { NOT_JUDGED_CODES, TOKEN_ERROR_CODES } from '@/protocol';
import { buildMessage, getErrorMessageFromError } from '../text-utils/errors';

/** The code by which the site, or the app, tells errors apart. */
export function getErrorCode(error: unknown): string | undefined {
  return typeof error === 'object' && error !== null ? (error as { errorcode?: string }).errorcode : undefined;
}

/**
 * Whether the site has judged what was sent, and refused it. What fails for any other reason is kept and sent again
 * later: the connection, the device, or a session that the user has to renew or complete first.
 */
export function isWebServiceError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  if (error instanceof TransferError) return false; // its exception is the device's, not the site's
  const { errorcode, exception } = error as { errorcode?: string; exception?: string };
  return !!(errorcode || exception) && !NOT_JUDGED_CODES.includes(errorcode ?? '');
}

/** Whether the site does not take the user's token any more. */
export function isExpiredTokenError(error: unknown): boolean {
  return TOKEN_ERROR_CODES.includes(getErrorCode(error) ?? '');
}

/** What to tell when data could not be had: the reason, and that the data may not be on the device. */
export function addDataNotDownloadedError(error: unknown, defaultError = ''): string {
  const reason = getErrorMessageFromError(error) || defaultError;
  return buildMessage([reason, Translate.instant('core.errorsomedatanotdownloaded')]);
}

/** Logs a failure that nobody is shown. */
export function logUnhandledError(message: string, error: unknown): void {
  CoreLogger.getInstance('CoreUtilsProvider').error(message, error);
}

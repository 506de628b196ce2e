import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { TransferError } from '@/device/files/errors';
import { NOT_JUDGED_CODES, TOKEN_ERROR_CODES } from '@/protocol';
import { buildMessage, getErrorMessageFromError } from '../text-utils/errors';

/** The code of an error, which the site or the app has set. */
export function getErrorCode(error: unknown): string | undefined {
  return typeof error === 'object' && error !== null ? (error as { errorcode?: string }).errorcode : undefined;
}

/**
 * Whether the site has refused what was sent. After all other errors, it is stored and sent again later. These can come
 * from the connection or the device, or from a session that the user has to renew or complete first.
 */
export function isWebServiceError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  // the exception in this error comes from the device and not from the site
  if (error instanceof TransferError) return false;
  const { errorcode, exception } = error as { errorcode?: string; exception?: string };
  return !!(errorcode || exception) && !NOT_JUDGED_CODES.includes(errorcode ?? '');
}

/** Whether the site doesn't accept the user's token any more. */
export function isExpiredTokenError(error: unknown): boolean {
  return TOKEN_ERROR_CODES.includes(getErrorCode(error) ?? '');
}

/** A message for data that could not be read: the reason, and a hint that they may not be downloaded. */
export function addDataNotDownloadedError(error: unknown, defaultError = ''): string {
  const reason = getErrorMessageFromError(error) || defaultError;
  return buildMessage([reason, Translate.instant('core.errorsomedatanotdownloaded')]);
}

/** Logs an error that isn't shown to the user. */
export function logUnhandledError(message: string, error: unknown): void {
  CoreLogger.getInstance('CoreUtilsProvider').error(message, error);
}

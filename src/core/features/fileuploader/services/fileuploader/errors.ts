import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CaptureErrorCode } from '@/device';

/** @param maxSize In bytes. */
export function createMaxBytesError(maxSize: number, fileName: string): CoreError {
  const $a = { file: CoreTextUtils.escapeHTML(fileName), size: CoreTextUtils.bytesToSize(maxSize, 2) };
  return new CoreError(Translate.instant('core.fileuploader.maxbytesfile', { $a }));
}

/**
 * The error to throw after a recording has failed.
 *
 * @param defaultMessage Key of the text for an error without a message.
 */
export function treatCaptureError(error: unknown, defaultMessage: string): CoreError {
  if (!error) return new CoreError('Error capturing media');
  if (hasCode(error, CaptureErrorCode.NO_MEDIA_FILES)) return new CoreCanceledError();

  CoreLogger.getInstance('CoreFileUploaderHelperProvider').error('Error while recording audio/video', error);
  if (isNoAppError(error)) return new CoreError(Translate.instant('core.fileuploader.errornoapp'));
  return new CoreError(CoreTextUtils.getErrorMessageFromError(error) || Translate.instant(defaultMessage));
}

/**
 * The error to throw when no picture was taken or chosen.
 *
 * @param defaultMessage The message for errors that don't have one.
 */
export function treatImageError(error: unknown, defaultMessage: string): unknown {
  if (!error || typeof error === 'number') return new CoreError(defaultMessage);
  if (typeof error === 'string')
    return /no image selected/i.test(error) ? new CoreCanceledError() : new CoreError(error);
  return hasCode(error, CaptureErrorCode.NO_MEDIA_FILES) ? new CoreCanceledError() : error;
}

/** Whether the device has no app to record with. */
export function isNoAppError(error: unknown): boolean {
  return hasCode(error, CaptureErrorCode.NOT_SUPPORTED);
}

function hasCode(error: unknown, code: CaptureErrorCode): boolean {
  return (error as { code?: unknown } | undefined)?.code === code;
}

import { FileError, FileErrorCode, type FileStore, TransferError } from '@/device/files/file-store';
import { Translate } from '@/core/singletons';

const TEXTS: Partial<Record<FileErrorCode, string>> = {
  [FileErrorCode.NOT_FOUND]: 'core.filenotfound',
  [FileErrorCode.DAMAGED]: 'core.errorarchivedamaged',
  [FileErrorCode.DISK_FULL]: 'core.errordevicefull',
};

/** Gives an error of the device a message that its user understands. */
export function explainFileError(error: unknown): unknown {
  if (error instanceof FileError && error.code in TEXTS) error.message = Translate.instant(TEXTS[error.code]!);
  else if (error instanceof TransferError) error.message = Translate.instant(transferText(error));
  return error;
}

function transferText(error: TransferError): string {
  if (isDeviceFull(error)) return 'core.errordevicefull';
  if ((error.status ?? 0) >= 500) return 'core.errortransfersite';
  return error.status ? 'core.errortransferrefused' : 'core.errortransferbroken';
}

/** Whether a transfer failed because the device has no room left. */
export function isDeviceFull(error: unknown): boolean {
  return error instanceof TransferError && error.exception.includes('EDQUOT');
}

/** The same files, whose failures speak to the user. */
export function explained(files: FileStore): FileStore {
  return new Proxy(files, {
    get: (_, name: keyof FileStore) => async (...args: unknown[]) => {
      try {
        return await (files[name] as (...args: unknown[]) => Promise<unknown>)(...args);
      } catch (error) {
        throw explainFileError(error);
      }
    },
  });
}

import { FileError, FileErrorCode, type FileStore, TransferError } from '@/device/files/file-store';
import { Translate } from '@/core/singletons';

const TEXTS: Partial<Record<FileErrorCode, string>> = {
  [FileErrorCode.NOT_FOUND]: 'core.filenotfound',
  [FileErrorCode.DAMAGED]: 'core.errorarchivedamaged',
  [FileErrorCode.DISK_FULL]: 'core.errordevicefull',
};

/** Replaces the message of a device error by one for the user. */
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

/** Whether an error means that there is no space left on the device. */
export function isDeviceFull(error: unknown): boolean {
  return error instanceof TransferError && error.exception.includes('EDQUOT');
}

/** The same file functions, with errors that have messages for the user. */
export function explained(files: FileStore): FileStore {
  return new Proxy(files, {
    get:
      (_, name: keyof FileStore) =>
      async (...args: unknown[]) => {
        try {
          return await (files[name] as (...args: unknown[]) => Promise<unknown>)(...args);
        } catch (error) {
          throw explainFileError(error);
        }
      },
  });
}

export enum FileErrorCode {
  NOT_FOUND = 1,
  /** The path leads out of the folder that it belongs to. */
  SECURITY = 2,
  NOT_READABLE = 4,
  /** The archive is damaged, or of an unknown kind. */
  DAMAGED = 5,
  /** The file is being written by somebody else. */
  IN_USE = 6,
  INVALID_MODIFICATION = 9,
  DISK_FULL = 10,
  /** There is a folder where a file is expected, or a file instead of a folder. */
  WRONG_KIND = 11,
}

/** Why an operation on the device's files failed. */
export class FileError extends Error {
  override readonly name = 'FileError';

  constructor(
    readonly code: FileErrorCode,
    message: string,
  ) {
    super(message);
  }
}

export enum TransferErrorCode {
  /** The server has refused the file, or the device can't store it. */
  FILE = 1,
  INVALID_URL = 2,
  CONNECTION = 3,
  /** The transfer was stopped by the app, or the device has lost the connection. It may work later. */
  ABORTED = 4,
}

/** Why a download or upload has failed. */
export class TransferError extends Error {
  override readonly name = 'TransferError';

  /**
   * @param source The address of the transfer.
   * @param exception Message of the browser or system.
   * @param status HTTP status, if the server has answered.
   */
  constructor(
    readonly code: TransferErrorCode,
    readonly source: string,
    message: string,
    readonly exception = '',
    readonly status?: number,
  ) {
    super(message);
  }
}

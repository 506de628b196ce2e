export enum FileErrorCode {
  NOT_FOUND = 1,
  /** The path leads out of the folder that it has to stay in. */
  SECURITY = 2,
  NOT_READABLE = 4,
  /** The archive is damaged, or of an unknown kind. */
  DAMAGED = 5,
  /** Somebody else is writing the file. */
  IN_USE = 6,
  INVALID_MODIFICATION = 9,
  DISK_FULL = 10,
  /** A folder where a file is meant, or the reverse. */
  WRONG_KIND = 11,
}

/** Why an operation on the device's files failed. */
export class FileError extends Error {
  override readonly name = 'FileError';

  constructor(readonly code: FileErrorCode, message: string) {
    super(message);
  }
}

export enum TransferErrorCode {
  /** The server doesn't give or take the file, or the device can't store it. */
  FILE = 1,
  INVALID_URL = 2,
  CONNECTION = 3,
  /** Stopped by the app, or by the device when it lost the network: worth doing again. */
  ABORTED = 4,
}

/** Why a file didn't come over the network. */
export class TransferError extends Error {
  override readonly name = 'TransferError';

  /**
   * @param source The address of the transfer.
   * @param exception What the platform said.
   * @param status HTTP status, when the server answered.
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

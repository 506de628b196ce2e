import { CoreError } from './error';

/** The data of a failed call: an error of the site, a warning in its answer, or any other failure. */
export interface CoreWSErrorData {
  message?: string;
  errorcode?: string;
  /** The code, when the error was a warning in an answer. */
  warningcode?: string;
  exception?: string;
  debuginfo?: string;
  backtrace?: string;
  /** 1 when the function exists, but the site refuses to run it. Few functions tell this. */
  available?: number;
}

/**
 * A call has failed. If the error has a code or an exception, the site has refused the call. Otherwise the call has not
 * arrived, or there was no usable answer. `CoreUtils.isWebServiceError` tells these cases apart.
 */
export class CoreWSError extends CoreError {
  readonly errorcode?: string;
  readonly exception?: string;
  readonly debuginfo?: string;
  readonly backtrace?: string;
  readonly available?: number;

  constructor(error: CoreWSErrorData) {
    super(error.message ?? '');
    this.errorcode = error.errorcode || error.warningcode;
    this.exception = error.exception;
    this.debuginfo = error.debuginfo;
    this.backtrace = error.backtrace;
    this.available = error.available;
  }
}

import { CoreError } from './error';

/** What an error of a call is made of: the site's own error, a warning in an answer, or any other failure. */
export interface CoreWSErrorData {
  message?: string;
  errorcode?: string;
  /** How warnings name their code. */
  warningcode?: string;
  exception?: string;
  debuginfo?: string;
  backtrace?: string;
  /** 1 when a refused function exists all the same. Few functions say so. */
  available?: number;
}

/**
 * A call failed. With a code or an exception the site refused it; without, it did not get that far.
 * `CoreUtils.isWebServiceError` tells one from the other.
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

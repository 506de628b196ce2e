import { CoreError } from './error';

/** Recording or taking a picture failed. */
export class CoreCaptureError extends CoreError {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message);
  }
}

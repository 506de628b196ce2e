import { CoreError } from './error';

/** The user changed their mind. No message is shown for it. */
export class CoreCanceledError extends CoreError {
  constructor(message = '') {
    super(message);
  }
}

import { CoreError } from './error';

/** A failure of which the user has been told already. */
export class CoreSilentError extends CoreError {
  constructor(message = '') {
    super(message);
  }
}

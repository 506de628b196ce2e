import { CoreError } from '@/core/classes/errors/error';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import type { CoreCustomURLSchemeData } from './types';

/** An address of the app's scheme could not be handled. */
export class CoreCustomURLSchemesHandleError extends CoreError {
  /**
   * @param error What went wrong; nothing when the address has not the right form.
   * @param data What the address asked for, as far as that was found out.
   */
  constructor(readonly error?: unknown, readonly data?: CoreCustomURLSchemeData) {
    super(CoreTextUtils.getErrorMessageFromError(error) || Translate.instant('core.login.invalidsite'));
  }
}

import { CoreError } from '@/core/classes/errors/error';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import type { CoreCustomURLSchemeData } from './types';

/** An address of the app's scheme could not be handled. */
export class CoreCustomURLSchemesHandleError extends CoreError {
  /**
   * @param error The error. Undefined when the address doesn't have a known form.
   * @param data The data of the address that were read before the error.
   */
  constructor(
    readonly error?: unknown,
    readonly data?: CoreCustomURLSchemeData,
  ) {
    super(CoreTextUtils.getErrorMessageFromError(error) || Translate.instant('core.login.invalidsite'));
  }
}

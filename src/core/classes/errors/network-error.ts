/*
 * Builds an error whose text falls back to a translated one if omitted or empty.
 */
import { Translate } from '@/core/singletons';
import { CoreError } from './error';

/** The device is offline. */
export class CoreNetworkError extends CoreError {
  constructor(message?: string) {
    super(message || Translate.instant('core.networkerrormsg'));
  }
}

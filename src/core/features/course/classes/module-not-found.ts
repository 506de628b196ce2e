import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/**
 * Whether an error means that the site doesn't show the activity to the user. It was deleted or hidden, or the user is
 * not in the course any more.
 */
export function isModuleNotFound(error: unknown): boolean {
  return CoreTextUtils.getErrorMessageFromError(error) === Translate.instant('core.course.modulenotfound');
}

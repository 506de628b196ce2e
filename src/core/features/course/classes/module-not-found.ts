import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/** Whether an activity is not among those that the site shows to the user: it was deleted or hidden, or he is off the course. */
export function isModuleNotFound(error: unknown): boolean {
  return CoreTextUtils.getErrorMessageFromError(error) === Translate.instant('core.course.modulenotfound');
}

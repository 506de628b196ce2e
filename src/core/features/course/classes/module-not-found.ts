import { CoreError } from '@/core/classes/errors/error';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

/**
 * Whether an error means that the site doesn't show the activity to the user. It was deleted or hidden, or the user is
 * not in the course any more.
 */
export function isModuleNotFound(error: unknown): boolean {
  return CoreTextUtils.getErrorMessageFromError(error) === Translate.instant('core.course.modulenotfound');
}

/**
 * The error for an activity that is missing in the list of its course. The next one who needs it asks the site again, as
 * the activity may only have been hidden for a while.
 *
 * @param cacheKey The key of the stored list.
 */
export async function moduleNotFound(cacheKey: string, siteId?: string): Promise<CoreError> {
  await CoreUtils.ignoreErrors(invalidate(cacheKey, siteId));
  return new CoreError(Translate.instant('core.course.modulenotfound'));
}

import { CoreConstants } from '@/core/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreCourse } from '../services/course';
import { CoreCourseModulePrefetchDelegate } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '../types';

/** The result of a download that a page needs. Even if it has failed, the files that are on the device can be shown. */
export interface CoreCourseResourceDownloadResult {
  failed: boolean;
  error?: unknown;
}

/**
 * Makes sure that the record of a resource has its contents, and that its files are downloaded if possible. Only fails
 * when there are no contents that could be shown.
 *
 * @param status The status of its download.
 */
export async function downloadResource(
  module: CoreCourseModuleData,
  courseId: number,
  status: string | undefined,
  refresh = false,
  contentsAlreadyLoaded = false,
): Promise<CoreCourseResourceDownloadResult> {
  const result: CoreCourseResourceDownloadResult = { failed: false };
  if (status !== CoreConstants.DOWNLOADED) {
    try {
      await CoreCourseModulePrefetchDelegate.downloadModule(module, courseId);
      contentsAlreadyLoaded = true;
    } catch (error) {
      Object.assign(result, { failed: true, error });
    }
  }
  if (!module.contents?.length || (refresh && !contentsAlreadyLoaded))
    await loadContents(module, courseId, refresh && CoreNetwork.isOnline());
  return result;
}

/** The warning to show after a download. Empty when nothing has failed. */
export function getDownloadWarning({ failed, error }: CoreCourseResourceDownloadResult): string {
  if (!failed) return '';
  return [Translate.instant('core.errordownloadingsomefiles'), CoreTextUtils.getErrorMessageFromError(error)]
    .filter((part) => part)
    .join(' ');
}

async function loadContents(module: CoreCourseModuleData, courseId: number, ignoreCache: boolean): Promise<void> {
  try {
    await CoreCourse.loadModuleContents(module, courseId, undefined, false, ignoreCache);
  } catch (error) {
    // the contents that were read before can be shown
    if (module.contents?.length) return;
    if (!ignoreCache) throw error;
    await CoreCourse.loadModuleContents(module, courseId);
  }
}

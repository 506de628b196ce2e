import { CoreConstants } from '@/core/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreCourse } from '../services/course';
import { CoreCourseModulePrefetchDelegate } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '../types';

/** What came of a download that a page needs. What is on the device can be shown even if it failed. */
export interface CoreCourseResourceDownloadResult {
  failed: boolean;
  error?: unknown;
}

/**
 * Makes sure that the contents of a resource are in its record, and if possible its files on the device.
 * Fails only when there are no contents to show.
 *
 * @param status State of its download.
 */
export async function downloadResource(
  module: CoreCourseModuleData, courseId: number, status: string | undefined, refresh = false, contentsAlreadyLoaded = false,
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
  if (!module.contents?.length || (refresh && !contentsAlreadyLoaded)) await loadContents(module, courseId, refresh && CoreNetwork.isOnline());
  return result;
}

/** What to tell the user after a download; nothing when all went well. */
export function getDownloadWarning({ failed, error }: CoreCourseResourceDownloadResult): string {
  if (!failed) return '';
  return [Translate.instant('core.errordownloadingsomefiles'), CoreTextUtils.getErrorMessageFromError(error)].filter((part) => part).join(' ');
}

async function loadContents(module: CoreCourseModuleData, courseId: number, ignoreCache: boolean): Promise<void> {
  try {
    await CoreCourse.loadModuleContents(module, courseId, undefined, false, ignoreCache);
  } catch (error) {
    if (module.contents?.length) return; // the old ones will do
    if (!ignoreCache) throw error;
    await CoreCourse.loadModuleContents(module, courseId);
  }
}

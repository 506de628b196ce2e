import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { CoreCourse } from '../../services/course';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '../../services/course-module-prefetch-delegate';
import type { CoreCourseActivityCompletionStatus, CoreCourseSection, CoreCourseSectionWithStatus } from '../../types';

/**
 * Time after the last change until the stored data are updated, in milliseconds. Users often mark several activities
 * one after the other.
 */
const UPDATE_DELAY = 30000;

export interface CoreCoursePageSections {
  sections: CoreCourseSectionWithStatus[];
  modulesHaveCompletion: boolean;
}

/** Adds everything to the sections of a course that its page shows. */
export async function loadPageSections(
  course: CoreCoursePageCourse,
  sections: CoreCourseSection[],
  refresh: boolean,
): Promise<CoreCoursePageSections> {
  if (refresh)
    await CoreCourseModulePrefetchDelegate.invalidateModules(CoreCourse.getSectionsModules(sections), course.id);

  const { modulesHaveCompletion, statuses } = await loadCompletion(course, sections);
  const treated = await CoreCourseHelper.addHandlerDataForModules(sections, course.id, statuses, course.fullname, true);
  return {
    sections:
      treated.sections.length && CoreCourseFormatDelegate.canViewAllSections(course)
        ? [CoreCourseHelper.createAllSectionsSection(), ...treated.sections]
        : treated.sections,
    modulesHaveCompletion,
  };
}

async function loadCompletion(
  course: CoreCoursePageCourse,
  sections: CoreCourseSection[],
): Promise<{ modulesHaveCompletion: boolean; statuses?: Record<number, CoreCourseActivityCompletionStatus> }> {
  const isEnabled = course.enablecompletion === undefined || !!course.enablecompletion;
  const [module] = sections.find(({ modules }) => modules.length)?.modules ?? [];
  const modulesHaveCompletion = isEnabled && module?.completion !== undefined;
  if (!isEnabled) return { modulesHaveCompletion };
  if (!modulesHaveCompletion) {
    return {
      modulesHaveCompletion,
      statuses: await CoreUtils.ignoreErrors(CoreCourse.getActivitiesCompletionStatus(course.id)),
    };
  }

  await CoreUtils.ignoreErrors(CoreCourseHelper.loadOfflineCompletion(course.id, sections));
  return { modulesHaveCompletion };
}

/**
 * Creates a function that must be called after each change of the completion. Some time after the last call, it updates
 * the data that are stored on the device.
 */
export function createCompletionUpdater(courseId: number, isInSections: () => boolean): () => void {
  // the user may have gone to another account when the update begins
  const siteId = CoreSites.getCurrentSiteId();
  return CoreUtils.debounce(
    () =>
      void CoreUtils.ignoreErrors<unknown>(
        isInSections()
          ? CoreCourse.getSections(courseId, false, true, undefined, siteId)
          : CoreCourse.getActivitiesCompletionStatus(courseId, siteId, undefined, false, true, false),
      ),
    UPDATE_DELAY,
  );
}

/*
 * Adds a notes entry to the options of a course and fetches its notes for later use. The entry
 * needs the site's notes feature, a user who isn't a guest, and permission to view notes in the
 * course. The notes service is imported only when one of the methods needs it.
 */
import { Injectable } from '@angular/core';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse, CoreCourseOptions } from '@/core/features/course/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTES_PAGE_NAME } from '../../constants';

/** Shows teachers the notes about the people in their course. */
@Injectable({ providedIn: 'root' })
export class AddonNotesCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'AddonNotes';
  readonly priority = 200;

  async isEnabled(): Promise<boolean> {
    return (await CoreSites.getSite()).canUseAdvancedFeature('enablenotes');
  }

  async isEnabledForCourse(
    courseId: number,
    { type }: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    if (type === CoreCourseAccessDataType.ACCESS_GUEST) return false;
    // An answer that came with the course options wins, even when it is false, because ?? passes
    // over only null and undefined. Without one, the notes service is asked.
    return navOptions?.['notes'] ?? (await import('../notes')).AddonNotes.isPluginViewNotesEnabledForCourse(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    return { title: 'addon.notes.notes', class: 'addon-notes-course-handler', page: ADDON_NOTES_PAGE_NAME };
  }

  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    // No person is given, so this gets the notes about everybody in the course.
    await (await import('../notes')).AddonNotes.getNotes(id, undefined, true);
  }
}

export const AddonNotesCourseOptionHandler = makeSingletonProxy(AddonNotesCourseOptionHandlerService);

import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { CoreCourseFormatCurrentSection, CoreCourseFormatHandler } from '../../services/course-format-delegate';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../../types';

/**
 * The site adds two hours to the start of the course. Without that, a change to or from summer time could move a week
 * to another day.
 */
const START_OFFSET = 7200;

/** The format of courses with a section for each week. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatWeeksHandlerService implements CoreCourseFormatHandler {
  name = 'CoreCourseFormatWeeks';
  format = 'weeks';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** The section of this week. Outside of the course's weeks, the first one of the list. */
  async getCurrentSection<T extends CoreCourseSection>(
    course: CoreCourseAnyCourse,
    sections: T[],
  ): Promise<CoreCourseFormatCurrentSection<T>> {
    const now = CoreSiteClock.timestamp();
    const { startdate = 0, enddate = 0 } = course;
    const isRunning = now >= startdate && (!enddate || now <= enddate);
    const current = isRunning
      ? sections.find(({ section = 0 }) => {
          if (section < 1) return false;
          const { start, end } = getSectionDates(section, startdate);
          return start <= now && now < end;
        })
      : undefined;
    return { section: current ?? sections[0], forceSelected: false };
  }

  getSectionHightlightedName(): string {
    return Translate.instant('core.course.thisweek');
  }
}

export const CoreCourseFormatWeeksHandler = makeSingletonProxy(CoreCourseFormatWeeksHandlerService);

/** The beginning and the end of the week for a section, in seconds. */
function getSectionDates(section: number, startdate: number): { start: number; end: number } {
  const start = startdate + START_OFFSET + CoreConstants.SECONDS_WEEK * (section - 1);
  return { start, end: start + CoreConstants.SECONDS_WEEK };
}

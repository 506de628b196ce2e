import { ALL_SECTIONS_ID } from '../../constants';
import { CoreCourseHelper } from '../../services/course-helper';
import type { CoreCourseSectionToDisplay } from './types';

export function isViewable(section: CoreCourseSectionToDisplay): boolean {
  return CoreCourseHelper.canUserViewSection(section) && !CoreCourseHelper.isSectionStealth(section);
}

/**
 * Whether the user can choose between sections. The entry "All sections" doesn't count when there is only one section.
 */
export function hasSeveralSections(sections: CoreCourseSectionToDisplay[]): boolean {
  return sections.length > 2 || (sections.length === 2 && sections[0].id !== ALL_SECTIONS_ID);
}

/** The section with this id or number, if the user can see it. */
export function findViewableSection(
  sections: CoreCourseSectionToDisplay[],
  id?: number,
  number?: number,
): CoreCourseSectionToDisplay | undefined {
  const found = sections.find(
    (section) => (!!id && section.id === id) || (number !== undefined && section.section === number),
  );
  return found && isViewable(found) ? found : undefined;
}

/**
 * The sections before and after this one that the user can see. The first one of the list ("All sections") is never the
 * previous one.
 */
export function findNeighbours(
  sections: CoreCourseSectionToDisplay[],
  section: CoreCourseSectionToDisplay,
): { previous?: CoreCourseSectionToDisplay; next?: CoreCourseSectionToDisplay } {
  const index = sections.indexOf(section);
  return {
    previous: sections.slice(1, Math.max(1, index)).reverse().find(isViewable),
    next: sections.slice(index + 1).find(isViewable),
  };
}

/** The index of the last section to show, so that at least this number of activities is added after `lastShown`. */
export function findLastToShow(sections: CoreCourseSectionToDisplay[], lastShown: number, activities: number): number {
  let last = lastShown;
  for (let added = 0; last < sections.length - 1 && added < activities;) {
    const section = sections[++last];
    if (section.hasContent)
      added += section.modules.filter((module) => !CoreCourseHelper.isModuleStealth(module, section)).length;
  }
  return last;
}

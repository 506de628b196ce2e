import { ALL_SECTIONS_ID } from '../../constants';
import { CoreCourseHelper } from '../../services/course-helper';
import type { CoreCourseSectionToDisplay } from './types';

export function isViewable(section: CoreCourseSectionToDisplay): boolean {
  return CoreCourseHelper.canUserViewSection(section) && !CoreCourseHelper.isSectionStealth(section);
}

/** Whether there is something to choose from. All sections at once are no choice when there is only one. */
export function hasSeveralSections(sections: CoreCourseSectionToDisplay[]): boolean {
  return sections.length > 2 || (sections.length === 2 && sections[0].id !== ALL_SECTIONS_ID);
}

/** The section that was asked for by its id or number, if the user can see it. */
export function findViewableSection(sections: CoreCourseSectionToDisplay[], id?: number, number?: number): CoreCourseSectionToDisplay | undefined {
  const found = sections.find((section) => (!!id && section.id === id) || (number !== undefined && section.section === number));
  return found && isViewable(found) ? found : undefined;
}

/** Where the user can go from a section. Nothing leads back to the first of the list. */
export function findNeighbours(
  sections: CoreCourseSectionToDisplay[], section: CoreCourseSectionToDisplay,
): { previous?: CoreCourseSectionToDisplay; next?: CoreCourseSectionToDisplay } {
  const index = sections.indexOf(section);
  return {
    previous: sections.slice(1, Math.max(1, index)).reverse().find(isViewable),
    next: sections.slice(index + 1).find(isViewable),
  };
}

/** The last section to show, when some more activities are to be seen than up to another one. */
export function findLastToShow(sections: CoreCourseSectionToDisplay[], lastShown: number, activities: number): number {
  let last = lastShown;
  for (let added = 0; last < sections.length - 1 && added < activities;) {
    const section = sections[++last];
    if (section.hasContent) added += section.modules.filter((module) => !CoreCourseHelper.isModuleStealth(module, section)).length;
  }
  return last;
}

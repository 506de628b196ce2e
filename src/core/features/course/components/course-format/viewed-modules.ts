import { CoreUtils } from '@/core/services/utils';
import { CoreCourse, type CoreCourseViewedModule } from '../../services/course';
import { isViewable } from './sections';
import type { CoreCourseSectionToDisplay } from './types';

type ViewedModule = Pick<CoreCourseViewedModule, 'cmId' | 'timeaccess' | 'sectionId'>;

/** The activities of a course that the user has opened. */
export class CoreCourseViewedModulesOfCourse {
  last?: ViewedModule;
  private readonly ids = new Set<number>();
  private loading?: Promise<void>;

  has(cmId: number): boolean {
    return this.ids.has(cmId);
  }

  /** Reads the views that are stored on the device. Only done once. */
  load(courseId: number): Promise<void> {
    return (this.loading ??= CoreUtils.ignoreErrors(CoreCourse.getViewedModules(courseId), []).then((viewed) => {
      viewed.forEach((module) => this.add(module));
    }));
  }

  /** Adds a viewed activity. Answers whether it is the one that was viewed last. */
  add(module: ViewedModule): boolean {
    this.ids.add(module.cmId);
    if (this.last && module.timeaccess <= this.last.timeaccess) return false;
    this.last = module;
    return true;
  }

  /**
   * The section in which the last activity was opened. If that section is gone, the one that has the activity now.
   * Undefined when the section isn't shown.
   */
  findSectionOfLast(sections: CoreCourseSectionToDisplay[] = []): CoreCourseSectionToDisplay | undefined {
    const { last } = this;
    if (!last) return undefined;
    const section =
      (last.sectionId ? sections.find(({ id }) => id === last.sectionId) : undefined) ??
      sections.find(({ modules }) => modules.some(({ id }) => id === last.cmId));
    return section && isViewable(section) ? section : undefined;
  }
}

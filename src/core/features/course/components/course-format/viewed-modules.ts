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

  /** Reads what the device remembers, once. */
  load(courseId: number): Promise<void> {
    return this.loading ??= CoreUtils.ignoreErrors(CoreCourse.getViewedModules(courseId), []).then((viewed) => {
      viewed.forEach((module) => this.add(module));
    });
  }

  /** Answers whether this is now the last one. */
  add(module: ViewedModule): boolean {
    this.ids.add(module.cmId);
    if (this.last && module.timeaccess <= this.last.timeaccess) return false;
    this.last = module;
    return true;
  }

  /** The section in which the last one was opened, else the one that it stands in now. None when that section is not shown. */
  findSectionOfLast(sections: CoreCourseSectionToDisplay[] = []): CoreCourseSectionToDisplay | undefined {
    const { last } = this;
    if (!last) return undefined;
    const section = (last.sectionId ? sections.find(({ id }) => id === last.sectionId) : undefined)
      ?? sections.find(({ modules }) => modules.some(({ id }) => id === last.cmId));
    return section && isViewable(section) ? section : undefined;
  }
}

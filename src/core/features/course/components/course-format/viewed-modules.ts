import { CoreUtils } from '@/core/services/utils';
import { CoreCourse, type CoreCourseViewedModule } from '../../services/course';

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
}

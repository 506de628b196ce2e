import { Injectable } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ALL_SECTIONS_ID, STEALTH_MODULES_SECTION_ID } from '../../constants';
import type {
  CoreCourseActivityCompletionStatus,
  CoreCourseModuleData,
  CoreCourseSection,
  CoreCourseSectionWithStatus,
} from '../../types';
import { addHandlerData } from './rows';

/**
 * How long a list waits for handlers that ask the site, in milliseconds. When data come later, the rows may move, so
 * that people tap the wrong one.
 */
const PATIENCE = 2000;

type SectionVisibility = Partial<Pick<CoreCourseSection, 'id' | 'visible' | 'uservisible' | 'hiddenbynumsections'>>;
type ModuleVisibility = Partial<Pick<CoreCourseModuleData, 'visible' | 'uservisible' | 'visibleoncoursepage'>>;

/** Prepares sections and their activities for being shown. */
@Injectable({ providedIn: 'root' })
export class CoreCourseSectionsHelper {
  /**
   * Sets the data with which all activities are shown.
   *
   * @param completionStatus The completion by course module id. Only needed for sites that don't send it with the
   * activities.
   */
  async addHandlerDataForModules(
    sections: CoreCourseSection[],
    courseId: number,
    completionStatus?: Record<number, CoreCourseActivityCompletionStatus>,
    _courseName?: string,
    forCoursePage = false,
  ): Promise<{ hasContent: boolean; sections: CoreCourseSectionWithStatus[] }> {
    const patience = CoreUtils.wait(PATIENCE);
    const treated = await Promise.all(
      sections.map(async (section): Promise<CoreCourseSectionWithStatus> => {
        const hasContent = this.sectionHasContent(section);
        if (hasContent) {
          await Promise.all(
            section.modules.map(async (module) => {
              await addHandlerData(module, courseId, section.id, forCoursePage, patience);
              const status = completionStatus?.[module.id];
              if (status && !module.completiondata) {
                const { state, timecompleted, overrideby, valueused, tracking } = status;
                module.completiondata = {
                  state,
                  timecompleted,
                  overrideby: overrideby ?? 0,
                  valueused,
                  tracking,
                  courseId,
                  cmid: module.id,
                };
              }
              module.isStealth = this.isModuleStealth(module, section);
            }),
          );
        }
        return { ...section, hasContent };
      }),
    );
    return { hasContent: treated.some(({ hasContent }) => hasContent), sections: treated };
  }

  /** Whether an activity can be used, but isn't shown on the course page. */
  isModuleStealth(module: ModuleVisibility, section?: SectionVisibility): boolean {
    return !!module.visible && (CoreUtils.isFalseOrZero(module.visibleoncoursepage) || (!!section && !section.visible));
  }

  canUserViewModule(module: ModuleVisibility, section?: SectionVisibility): boolean {
    return module.uservisible !== false && (!section || this.canUserViewSection(section));
  }

  isSectionStealth(section: SectionVisibility): boolean {
    return section.hiddenbynumsections === 1 || section.id === STEALTH_MODULES_SECTION_ID;
  }

  canUserViewSection(section: SectionVisibility): boolean {
    return section.uservisible !== false;
  }

  /**
   * Adds the id and the course of the activity to its completion data, so that these can be used without the activity.
   */
  calculateModuleCompletionData(module: CoreCourseModuleData): void {
    const { completiondata, completion } = module;
    if (completiondata && completion)
      Object.assign(completiondata, { courseId: module.course, tracking: completion, cmid: module.id });
  }

  sectionHasContent(section: CoreCourseSection): boolean {
    if (!section.modules || section.hiddenbynumsections) return false;
    return !!section.availabilityinfo || !!section.summary || section.modules.length > 0;
  }

  /** The entry for all sections of a course. */
  createAllSectionsSection(): CoreCourseSectionWithStatus {
    const name = Translate.instant('core.course.allsections');
    return { id: ALL_SECTIONS_ID, name, hasContent: true, summary: '', summaryformat: 1, modules: [] };
  }
}

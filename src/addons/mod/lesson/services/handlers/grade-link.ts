/*
 * Decides where a link to a lesson grade leads. The base class calls for a review through
 * goToReview, which looks up the module, asks the site for the user's rights in the lesson, and
 * then opens either the page with a student's retakes or the lesson itself. All of it runs inside
 * one loading modal, with one error text for any step that rejects.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleGradeHandler } from '@/core/features/contentlinks/classes/module-grade-handler';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LESSON_PAGE_NAME } from '../../constants';

/** Opens links to the grade for a lesson. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonGradeLinkHandlerService extends CoreContentLinksModuleGradeHandler {
  override name = 'AddonModLessonGradeLinkHandler';
  override canReview = true;

  constructor() {
    super('AddonModLesson', 'lesson');
  }

  /** Shows what somebody has done to those who may see it, and the lesson to everybody else. */
  override async goToReview(
    _url: string,
    { id, userid }: CoreContentLinksParams,
    _courseId: number | undefined,
    siteId: string,
  ): Promise<void> {
    const cmId = Number(id);
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        // The module supplies the lesson's instance id for the access check, and the course and
        // section for both destinations. The course id passed to this method isn't needed.
        const module = await CoreCourse.getModuleBasicInfo(cmId, {
          siteId,
          readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
        });
        // Loaded on demand, so that registering this handler doesn't pull in the lesson service at
        // startup.
        const { AddonModLesson } = await import('../lesson');
        const { canviewreports } = await AddonModLesson.getAccessInformation(module.instance, {
          cmId: module.id,
          siteId,
        });
        if (canviewreports) {
          // A missing or non-numeric userid becomes 0, which the user-retake page takes to mean
          // the current user.
          const path = `${ADDON_MOD_LESSON_PAGE_NAME}/${module.course}/${module.id}/user-retake/${Number(userid) || 0}`;
          await CoreNavigator.navigateToSitePath(path, { siteId });
        } else {
          await CoreCourseHelper.navigateToModule(module.id, {
            courseId: module.course,
            sectionId: module.section,
            siteId,
          });
        }
      },
      'core.course.errorgetmodule',
    );
  }
}

export const AddonModLessonGradeLinkHandler = makeSingletonProxy(AddonModLessonGradeLinkHandlerService);

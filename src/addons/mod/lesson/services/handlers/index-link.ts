/*
 * Opens a lesson from a link and, if the link carries a password, stores that password first so
 * that the lesson can use it. Links without one are left to the base class. For the others
 * getActions returns a single action, which finds the module, tries to store the password and then
 * navigates, even if one of the earlier steps failed.
 */
import { Injectable } from '@angular/core';
import { getLinkCourseId } from '@/core/features/contentlinks/classes/base-handler';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to lessons. Some bring the password. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModLessonIndexLinkHandler';

  constructor() {
    super('AddonModLesson', 'lesson');
  }

  override getActions(
    ...link: Parameters<CoreContentLinksModuleIndexHandler['getActions']>
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]> {
    const [, , params, courseId] = link;
    const { id, userpassword } = params;
    // An empty password is treated like none.
    if (!userpassword) return super.getActions(...link);
    return [
      {
        action: (siteId) =>
          this.navigateToModuleWithPassword(parseInt(id, 10), getLinkCourseId(params, courseId), userpassword, siteId),
      },
    ];
  }

  async navigateToModuleWithPassword(
    moduleId: number,
    courseId: number | undefined,
    password: string,
    siteId: string,
  ): Promise<void> {
    const loading = await CoreDomUtils.showModalLoading();
    try {
      const module = await CoreCourse.getModuleBasicInfo(moduleId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      })
        // if this fails, opening the lesson tells the user why
        .catch(() => undefined);
      if (module) {
        // The password is stored under the instance id, which only the module's data can give.
        // Without the module this step is skipped. It has to finish before the navigation, or the
        // lesson could look for the password too early.
        const { AddonModLesson } = await import('../lesson');
        // if this fails, the lesson asks for the password
        await CoreUtils.ignoreErrors(AddonModLesson.storePassword(module.instance, password, siteId));
      }
      await CoreCourseHelper.navigateToModule(moduleId, {
        courseId: module?.course ?? courseId,
        sectionId: module?.section,
        siteId,
      });
    } finally {
      // Runs after a failed navigation as well, so the loading modal can't stay on the screen.
      void loading.dismiss();
    }
  }
}

export const AddonModLessonIndexLinkHandler = makeSingletonProxy(AddonModLessonIndexLinkHandlerService);

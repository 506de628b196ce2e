import { Injectable } from '@angular/core';
import { logModuleView } from '@/core/features/course/classes/log-module-view';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import type { AddonModLtiLti } from '../types';
import { AddonModLti } from './lti';

/** Launches external tools, and finds out what the user has completed there. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiHelperProvider {
  /** Tools that were opened in the browser, by the ids of their course modules. */
  protected pendingCheckCompletion: Record<number, { courseId: number; module: CoreCourseModuleData }> = {};

  constructor() {
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      this.pendingCheckCompletion = {};
    });
    // before the first launch there is nothing to watch
    this.watchPendingCompletions();
  }

  /** Looks after completion each time the user comes back to the app. */
  protected watchPendingCompletions(): void {
    CorePlatform.resume.subscribe(() => {
      Object.values(this.pendingCheckCompletion).forEach(({ courseId, module }) =>
        CoreCourse.checkModuleCompletion(courseId, module.completiondata),
      );
    });
  }

  /** Launches a tool. Never fails: the user is told what goes wrong. */
  async getDataAndLaunch(
    courseId: number,
    module: CoreCourseModuleData,
    lti?: AddonModLtiLti,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        if (await AddonModLti.shouldLaunchInBrowser(siteId)) {
          this.pendingCheckCompletion[module.id] = { courseId, module };
          await (await CoreSites.getSite(siteId)).openInBrowserWithAutoLogin(module.url ?? '');
          return;
        }

        const { id } = lti ?? (await AddonModLti.getLti(courseId, module.id, { siteId }));
        const { endpoint, parameters } = await AddonModLti.getLtiLaunchData(id, siteId);
        void this.logViewAndCheckCompletion(courseId, module, id, siteId);
        await AddonModLti.launch(endpoint, parameters);
      },
      'addon.mod_lti.errorgetlti',
    );
  }

  async logViewAndCheckCompletion(
    courseId: number,
    module: CoreCourseModuleData,
    ltiId: number,
    siteId?: string,
  ): Promise<void> {
    await logModuleView(module, courseId, 'mod_lti_view_lti', () => AddonModLti.logView(ltiId, siteId));
  }
}

export const AddonModLtiHelper = makeSingletonProxy(AddonModLtiHelperProvider);

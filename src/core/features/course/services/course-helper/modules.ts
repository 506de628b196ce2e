import { inject, Injectable } from '@angular/core';
import { CoreSiteHomeHomeHandler } from '@/core/features/sitehome/services/handlers/sitehome-home';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreNavigator, type CoreNavigationOptions } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit } from '@/core/singletons';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseModuleDelegate } from '../course-module-delegate';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from '../course-module-prefetch-delegate';
import { CoreCourseAccess } from './access';

/** Options for opening an activity when only an id is known. */
export interface CoreNavigateToModuleOptions {
  courseId?: number;
  sectionId?: number;
  /** Type of the activity. With it, the site is only asked for activities of that type. */
  modName?: string;
  /** Options for the page of the activity. */
  modNavOptions?: CoreNavigationOptions;
  siteId?: string;
  /** Whether a notification has led there, which tells of what the device may not have yet. */
  isNews?: boolean;
}

const ERROR_KEY = 'core.course.errorgetmodule';

/** Opens activities from any page. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulesHelper {
  private readonly access = inject(CoreCourseAccess);

  /** Opens an activity by the id of its course module. */
  async navigateToModule(moduleId: number, options: CoreNavigateToModuleOptions = {}): Promise<void> {
    const { modNavOptions, modName } = options;
    const siteId = options.siteId || CoreSites.getCurrentSiteId();
    const loading = CoreDomUtils.startModalLoading();
    try {
      let { courseId, sectionId } = options;
      if (!courseId || !sectionId) {
        const info = await CoreCourse.getModuleBasicInfo(moduleId, {
          siteId,
          readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
        });
        courseId = info.course;
        sectionId = info.section;
      }
      const site = await CoreSites.getSite(siteId);
      const module = await CoreCourse.getModule(moduleId, courseId, sectionId, false, false, siteId, modName);
      if (options.isNews && CoreSites.isCurrentSite(siteId)) {
        const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
        await CoreUtils.ignoreErrors(handler?.invalidateContent?.(moduleId, courseId));
      }

      const data = CoreSites.isCurrentSite(siteId)
        ? await CoreCourseModuleDelegate.getModuleDataFor(module.modname, module, courseId, sectionId, false)
        : undefined;
      if (data?.action) {
        await loading.dismiss();
        await data.action(new Event('click'), module, courseId, modNavOptions);
        return;
      }

      const params = { course: { id: courseId }, module, sectionId, modNavOptions };
      if (courseId === site.getSiteHomeId() && (await CoreSiteHomeHomeHandler.isEnabledForSite(siteId))) {
        await CoreNavigator.navigateToSitePath('/home/site', { params, siteId, preferCurrentTab: false });
        return;
      }
      await loading.dismiss();
      await this.access.getAndOpenCourse(courseId, params, siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, ERROR_KEY, true);
    } finally {
      await loading.dismiss();
    }
  }

  /** Opens an activity by its own id (not that of the course module). */
  async navigateToModuleByInstance(
    instanceId: number,
    modName: string,
    options: CoreNavigateToModuleOptions & { useModNameToGetModule?: boolean } = {},
  ): Promise<void> {
    const { useModNameToGetModule, ...moduleOptions } = options;
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(instanceId, modName, {
          siteId: options.siteId,
        });
        // not awaited, as it shows its own loading dialog
        void this.navigateToModule(id, {
          ...moduleOptions,
          courseId: course,
          modName: useModNameToGetModule ? modName : undefined,
        });
      },
      ERROR_KEY,
    );
  }

  /** Does the same as a tap on the activity. Answers whether the activity has such an action. */
  async openModule(
    module: CoreCourseModuleData,
    courseId: number,
    options: { sectionId?: number; modNavOptions?: CoreNavigationOptions } = {},
  ): Promise<boolean> {
    module.handlerData ??= await CoreCourseModuleDelegate.getModuleDataFor(
      module.modname,
      module,
      courseId,
      options.sectionId,
      false,
    );
    if (!module.handlerData?.action) return false;

    await module.handlerData.action(new Event('click'), module, courseId, {
      animated: false,
      ...options.modNavOptions,
    });
    return true;
  }

  async getModuleCourseIdByInstance(instanceId: number, modName: string, siteId?: string): Promise<number> {
    try {
      const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
      return (await CoreCourse.getModuleBasicInfoByInstance(instanceId, modName, options)).course;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, ERROR_KEY, true);
      throw error;
    }
  }

  /** Whether a course has a block. Answers false if that can't be found out. */
  async hasABlockNamed(courseId: number, name: string, siteId?: string): Promise<boolean> {
    const blocks = await CoreUtils.ignoreErrors(CoreCourse.getCourseBlocks(courseId, siteId), []);
    return blocks.some((block) => block.name === name);
  }

  /** Downloads an activity after the user has asked for it. Rejects when the user cancels because of the size. */
  async prefetchModule(
    handler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    size: CoreFileSizeSum,
    courseId: number,
    refresh?: boolean,
  ): Promise<void> {
    await CoreDomUtils.confirmDownloadSize(size);
    // if this fails, the stored data are used
    if (refresh) await CoreUtils.ignoreErrors(handler.invalidateContent?.(module.id, courseId));
    await CoreCourseModulePrefetchDelegate.prefetchModule(module, courseId, true);
  }

  /** Makes reminders of activities of one type open the activity when they are tapped. */
  registerModuleReminderClick(component: string): void {
    CoreLocalNotifications.registerClick<{ instanceId: number; siteId: string }>(
      component,
      async ({ instanceId, siteId }) => {
        await ApplicationInit.donePromise;
        await this.navigateToModule(instanceId, { siteId });
      },
    );
  }
}

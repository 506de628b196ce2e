/*
 * Describes the forum activity to the course page and keeps its unread badge up to date. The badge
 * first comes from text sent with the module or, without that, from a separate count. Afterwards
 * an event about read posts triggers a new count, which is written into the same data object that
 * the course page was given.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { GRADED_FEATURES } from '@/core/features/course/classes/graded-features';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_FORUM_MARK_READ_EVENT, ADDON_MOD_FORUM_PAGE_NAME } from '../../constants';

/** Shows forums among the activities of a course, with the number of unread posts. */
@Injectable({ providedIn: 'root' })
export class AddonModForumModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_FORUM_PAGE_NAME;

  name = 'AddonModForum';
  modName = 'forum';
  override pageName = ADDON_MOD_FORUM_PAGE_NAME;
  /**
   * The entries after the spread win over the same features in the shared set.
   */
  supportedFeatures = {
    ...GRADED_FEATURES,
    [CoreConstants.FEATURE_RATE]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_COLLABORATION,
  };

  override async getData(module: CoreCourseModuleData, courseId: number): Promise<CoreCourseModuleHandlerData> {
    const data = await super.getData(module, courseId);
    if (module.afterlink) {
      // Takes the digits right behind a tag: from ">5 unread posts<" it gets 5. Without a match
      // count is undefined and the badge stays empty.
      const [, count] = />(\d+)[^<]+/.exec(module.afterlink) ?? [];
      data.extraBadge = count ? unreadText(count) : '';
    } else {
      // Not awaited, so the course page doesn't wait for the count; the badge is filled in later
      // through data.
      void this.updateExtraBadge(data, courseId, module.id);
    }

    const observer = CoreEvents.on(
      ADDON_MOD_FORUM_MARK_READ_EVENT,
      (read) => {
        // The event is shared by all forums, so both ids must match this one.
        if (read.courseId === courseId && read.moduleId === module.id)
          void this.updateExtraBadge(data, courseId, module.id, read.siteId);
      },
      CoreSites.getCurrentSiteId(),
    );
    // The listener holds on to data until it is taken off, so onDestroy has to be called when the
    // module is no longer shown.
    data.onDestroy = () => observer.off();
    return data;
  }

  async updateExtraBadge(
    data: CoreCourseModuleHandlerData,
    courseId: number,
    moduleId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (!siteId) return;
    data.extraBadge = Translate.instant('core.loading');
    try {
      const { getUnreadPosts } = await import('../../classes/unread-posts');
      // The counts come for the whole course, keyed by module id. Both 0 and a missing entry give
      // an empty badge.
      const count = (await getUnreadPosts(courseId, siteId)).get(moduleId);
      data.extraBadge = count ? unreadText(count) : '';
    } catch {
      // the number is only a hint, and the forum is listed without it
      data.extraBadge = '';
    }
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModForumIndexComponent;
  }

  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}

export const AddonModForumModuleHandler = makeSingletonProxy(AddonModForumModuleHandlerService);

const unreadText = (count: string | number): string =>
  Translate.instant('addon.mod_forum.unreadpostsnumber', { $a: count });

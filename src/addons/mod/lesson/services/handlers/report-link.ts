/*
 * Turns links to a lesson's report page into navigation inside the app. The base class supplies
 * the common link handling, while this class says which links fit and what they open: the overview
 * of all users, or one retake of one user. Both ways look up the course module first, because the
 * path needs its course, and both run through `open`.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LESSON_FEATURE_NAME, ADDON_MOD_LESSON_PAGE_NAME } from '../../constants';

const OVERVIEW = 'reportoverview';
const DETAIL = 'reportdetail';

/** Opens links to the reports of lessons. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonReportLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModLessonReportLinkHandler';
  override featureName = ADDON_MOD_LESSON_FEATURE_NAME;
  /**
   * The `id` has to follow `?` or `&`, so `report.php?action=reportdetail&id=5` fits, but
   * `report.php?userid=5` alone does not.
   */
  override pattern = /\/mod\/lesson\/report\.php.*[?&]id=\d+/;

  override isEnabled(_siteId: string, _url: string, { action, userid }: CoreContentLinksParams): boolean {
    // The detail of a retake can't be opened without knowing whose it is. Links with another
    // action, or with none, need no user.
    return action !== DETAIL || !!userid;
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { id, action = OVERVIEW, group, userid, try: retake }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          // Parameters come from the URL as text. One that is missing becomes `NaN` here, which
          // the two methods below deal with for the group and the retake. A link without an action
          // counts as the overview.
          if (action === OVERVIEW) await this.openReportOverview(Number(id), Number(group), siteId);
          else if (action === DETAIL) await this.openUserRetake(Number(id), Number(userid), Number(retake), siteId);
        },
      },
    ];
  }

  openReportOverview(moduleId: number, groupId: number, siteId: string): Promise<void> {
    return this.open(async () => {
      const module = await CoreCourse.getModule(moduleId, undefined, undefined, false, false, siteId);
      // A link without a group gives `NaN`, which is passed on as no group at all.
      await CoreNavigator.navigateToSitePath(`${ADDON_MOD_LESSON_PAGE_NAME}/${module.course}/${module.id}`, {
        params: { module, action: 'report', group: isNaN(groupId) ? undefined : groupId },
        siteId,
      });
    });
  }

  /** @param retake 0 is the first one. */
  openUserRetake(moduleId: number, userId: number, retake: number, siteId: string): Promise<void> {
    return this.open(async () => {
      const module = await CoreCourse.getModuleBasicInfo(moduleId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      const path = `${ADDON_MOD_LESSON_PAGE_NAME}/${module.course}/${module.id}/user-retake/${userId}`;
      // `NaN` from a link without `try` becomes 0, the first retake.
      await CoreNavigator.navigateToSitePath(path, { params: { retake: retake || 0 }, siteId });
    });
  }

  private async open(navigate: () => Promise<void>): Promise<void> {
    await CoreDomUtils.showOperationModals('core.loading', true, navigate, 'Error processing link.');
  }
}

export const AddonModLessonReportLinkHandler = makeSingletonProxy(AddonModLessonReportLinkHandlerService);

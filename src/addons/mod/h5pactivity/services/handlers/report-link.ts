/*
 * Turns a link to the report of an H5P activity into a page of the app. The link carries the id of
 * the instance, so the action first looks up the course module and the course, which the paths
 * need. It then picks the page: one attempt, the attempts of one user, or the report about
 * everybody. These ways all end in open, which builds the path and navigates in the site that the
 * link was opened for.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_H5PACTIVITY_PAGE_NAME } from '../../constants';

/** Opens links to reports of attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityReportLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModH5PActivityReportLinkHandler';
  override featureName = 'CoreCourseModuleDelegate_AddonModH5PActivity';
  /**
   * The parameter "a" may stand anywhere in the query but needs digits: both "?a=10400&userid=5"
   * and "?userid=5&a=10400" match, while "?data=5" doesn't, as "a" must follow "?" or "&".
   */
  override pattern = /\/mod\/h5pactivity\/report\.php.*[?&]a=\d+/;

  override async isEnabled(): Promise<boolean> {
    return !!CoreSites.getCurrentSite()?.wsAvailable('mod_h5pactivity_get_h5pactivities_by_courses');
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { a, attemptid, userid }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          await CoreDomUtils.showOperationModals(
            'core.loading',
            true,
            async () => {
              const instanceId = Number(a);
              const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
              // For example, instance 10400 may give course module 9400 in course 90, and the
              // pages are then opened under 90/9400.
              const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(instanceId, 'h5pactivity', options);
              if (attemptid) this.openAttemptResults(id, Number(attemptid), course, siteId);
              else await this.openUserAttempts(id, course, instanceId, siteId, userid ? Number(userid) : undefined);
            },
            'Error processing link.',
          );
        },
      },
    ];
  }

  protected openAttemptResults(cmId: number, attemptId: number, courseId: number, siteId?: string): void {
    void this.open(cmId, courseId, `attemptresults/${attemptId}`, siteId);
  }

  /**
   * Opens the attempts of a user. If the link names none, people who may see all attempts get the report about
   * everybody.
   */
  protected async openUserAttempts(
    cmId: number,
    courseId: number,
    id: number,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    // A named user comes first, so "userid=5" leads to userattempts/5 without a question about
    // rights. An id that is 0 or not a number counts as none.
    if (!userId && (await this.canReviewAll(cmId, id, siteId))) return this.open(cmId, courseId, 'users', siteId);
    // the link may be for another account than the current one
    const user = userId || (await CoreSites.getSite(siteId)).getUserId();
    await this.open(cmId, courseId, `userattempts/${user}`, siteId);
  }

  private async canReviewAll(cmId: number, id: number, siteId?: string): Promise<boolean> {
    // Imported here, so the service is loaded only when a link names neither an attempt nor a
    // user.
    const { AddonModH5PActivity } = await import('../h5pactivity');
    if (!(await AddonModH5PActivity.canGetUsersAttempts(siteId))) return false;
    // If the access information can't be had, the answer is no. The link then opens the own
    // attempts instead of ending in an error message.
    return AddonModH5PActivity.getAccessInformation(id, { cmId, siteId }).then(
      ({ canreviewattempts }) => !!canreviewattempts,
      () => false,
    );
  }

  /**
   * The order matters: course, then course module, then page, as in mod_h5pactivity/90/9400/users.
   */
  private async open(cmId: number, courseId: number, page: string, siteId?: string): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_H5PACTIVITY_PAGE_NAME}/${courseId}/${cmId}/${page}`, {
      siteId,
    });
  }
}

export const AddonModH5PActivityReportLinkHandler = makeSingletonProxy(AddonModH5PActivityReportLinkHandlerService);

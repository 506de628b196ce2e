/*
 * Turns links to course and enrolment pages into navigation within the app. Links pass isEnabled
 * by their course id, and getActions works out the section or block before the action runs. The
 * action then takes one of three ways: the course helper for another site, a change of tab for a
 * course already on screen, or actionOpen, which chooses between the course and its summary. On
 * the current site, enrolment links lead to the summary even while the course is open.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationParams, CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourses } from '../courses';

/**
 * There is no "g" flag, so test() keeps no position between calls and the expression can be
 * shared.
 */
const ENROLMENT_PAGES = /(\/enrol\/index\.php)|(\/course\/enrol\.php)/;

/** Opens links to courses, and to the pages for enrolling. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesCourseLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreCoursesCourseLinkHandler';
  /**
   * The "?" or "&" before "id" keeps parameters such as "sectionid=77" from counting as the course
   * id.
   */
  override pattern = /((\/enrol\/index\.php)|(\/course\/enrol\.php)|(\/course\/view\.php)).*([?&]id=\d+)/;

  override async isEnabled(siteId: string, url: string, params: CoreContentLinksParams): Promise<boolean> {
    const courseId = parseInt(params['id'], 10);
    // NaN and 0 are both falsy, so a link without a usable id is refused before the id of the site
    // home is asked for.
    return !!courseId && courseId !== (await CoreSites.getSiteHomeId(siteId));
  }

  override getActions(siteIds: string[], url: string, params: CoreContentLinksParams): CoreLinkHandlerAction[] {
    const courseId = parseInt(params['id'], 10);
    const pageParams = getPageParams(url, params);
    return [
      {
        action: async (siteId) => {
          if (siteId && !CoreSites.isCurrentSite(siteId)) {
            await CoreCourseHelper.getAndOpenCourse(courseId, pageParams, siteId);
          } else if (CoreCourse.currentViewIsCourse(courseId) && !ENROLMENT_PAGES.test(url)) {
            CoreCourse.selectCourseTab('', pageParams);
          } else {
            // Errors are dropped here, so the action still resolves when a check or the navigation
            // fails.
            await CoreUtils.ignoreErrors(this.actionOpen(courseId, url, pageParams));
          }
        },
      },
    ];
  }

  /** Opens a course of the current site. If the user isn't enrolled, opens the summary of the course. */
  async actionOpen(courseId: number, url: string, pageParams: CoreNavigationParams): Promise<void> {
    if (ENROLMENT_PAGES.test(url)) {
      await this.navigateCourseSummary(courseId, pageParams);
      return;
    }

    const loading = await CoreDomUtils.showModalLoading();
    try {
      const [hasAccess, { guestAccess, requiresUserInput }] = await Promise.all([
        CoreCourseHelper.userHasAccessToCourse(courseId),
        CoreCourseHelper.courseUsesGuestAccessInfo(courseId),
      ]);
      const params = { ...pageParams, isGuest: guestAccess };
      // Having access isn't enough: with guest access or required input the summary comes first,
      // and isGuest tells it which case it is.
      if (!hasAccess || guestAccess || requiresUserInput) {
        await this.navigateCourseSummary(courseId, params);
      } else {
        // If the course can't be read from the user's courses, an object with just the id is
        // opened instead.
        const course = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId), { id: courseId });
        await CoreCourseHelper.openCourse(course, { params });
      }
    } finally {
      await loading.dismiss();
    }
  }

  async navigateCourseSummary(courseId: number, params: CoreNavigationParams): Promise<void> {
    await CoreNavigator.navigateToSitePath(`/course/${courseId}/summary`, { params });
  }
}

export const CoreCoursesCourseLinkHandler = makeSingletonProxy(CoreCoursesCourseLinkHandlerService);

/** The section or block to which a link leads. Parameters are preferred to the part after "#". */
function getPageParams(url: string, { sectionid, section }: CoreContentLinksParams): CoreNavigationParams {
  const anchor = (name: string): number => parseInt(url.match(new RegExp(`#${name}(\\d+)`))?.[1] ?? '', 10);
  const sectionId = parseInt(sectionid, 10);
  const isKnown = !!sectionId || !!parseInt(section, 10);
  // NaN >= 0 is false, so find() skips missing numbers. For "&section=2#section-3" the list is
  // [NaN, 2] and gives 2; for "#section-3" it is [3, NaN] and gives 3.
  const sectionNumber = [isKnown ? NaN : anchor('section-'), parseInt(section, 10)].find((number) => number >= 0);
  const blockInstanceId = sectionNumber ? NaN : anchor('inst');
  // Section number 0 is a valid place, so it is compared with undefined instead of being tested
  // for truth. A section id of 0 or NaN is left out.
  return {
    ...(sectionId && { sectionId }),
    ...(blockInstanceId ? { blockInstanceId } : sectionNumber !== undefined && { sectionNumber }),
  };
}

/*
 * Decides whether the user's courses get a tab in the main menu, and with what priority. The
 * checks on the current site come first, and just on sites before 4.0 are the two home page
 * handlers asked whether they have something to show. The priority is worked out at each call of
 * getDisplayData, from the site info known at that time.
 */
import { Injectable } from '@angular/core';
import { CoreSiteHomePage } from '@/core/classes/site/constants';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSiteHomeHomeHandler } from '@/core/features/sitehome/services/handlers/sitehome-home';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourses } from '../courses';
import { CoreDashboardHomeHandler } from './dashboard-home';

/** The user's courses, as a tab of the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesMyCoursesMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'courses';

  name = 'CoreCoursesMyCourses';
  priority = 900;

  async isEnabled(): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();
    const siteId = site.getId();
    // This comes before the version check, so a disabled list stays hidden on newer sites too.
    if (CoreCourses.isMyCoursesDisabledInSite(site)) return false;
    if (site.isVersionGreaterEqualThan('4.0')) return true;

    // On older sites, the home page shows the courses, if there is a home page.
    const homeTabs = await Promise.all([
      CoreDashboardHomeHandler.isEnabledForSite(siteId),
      CoreSiteHomeHomeHandler.isEnabledForSite(siteId),
    ]);
    // One home tab is enough to hide this one: [false, true] gives false, and just [false, false]
    // gives true.
    return !homeTabs.includes(true);
  }

  getDisplayData(): CoreMainMenuHandlerData {
    // Missing site info counts as another home page. The priority is then 900, against 1100 when
    // the user's courses are the home page.
    const isHome = CoreSites.getCurrentSite()?.getInfo()?.userhomepage === CoreSiteHomePage.HOMEPAGE_MYCOURSES;
    return {
      title: 'core.courses.mycourses',
      page: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME,
      class: 'core-courses-my-courses-handler',
      icon: 'fas-graduation-cap',
      priority: this.priority + (isHome ? 200 : 0),
    };
  }
}

export const CoreCoursesMyCoursesMainMenuHandler = makeSingletonProxy(CoreCoursesMyCoursesMainMenuHandlerService);

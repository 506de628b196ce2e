import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreBlockHelper } from '@/core/features/block/services/block-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSiteHomeFrontPageItem } from '../constants';

export { CoreSiteHomeFrontPageItem } from '../constants';

/** The parts of the front page, by their names in the app. */
export type CoreSiteHomeItem = keyof typeof CoreSiteHomeFrontPageItem;

/** The front page of a site. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeProvider {
  /** @param courseId Id of the course; that of the site home by default. */
  async getNewsForum(courseId?: number) {
    const { AddonModForum } = await import('@/addons/mod/forum/services/forum');
    // a stored answer can be used at first, as this forum hardly ever changes
    const options = { readingStrategy: CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND };
    const forum = (await AddonModForum.getCourseForums(courseId || CoreSites.getCurrentSiteHomeId(), options)).find(
      ({ type }) => type === 'news',
    );
    if (!forum) throw new CoreError('No news forum found');
    return forum;
  }

  async invalidateNewsForum(courseId: number): Promise<void> {
    const { AddonModForum } = await import('@/addons/mod/forum/services/forum');
    await AddonModForum.invalidateForumData(courseId);
  }

  /** Whether the front page has something to show. */
  async isAvailable(siteId?: string): Promise<boolean> {
    try {
      const site = await CoreSites.getSite(siteId);
      if (this.isDisabledInSite(site)) return false;
      return (await this.hasContent(site)) || this.getItemsOfSite(site).length > 0;
    } catch {
      // the site isn't stored on the device
      return false;
    }
  }

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isDisabledInSite(await CoreSites.getSite(siteId));
  }

  isDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !site || site.isFeatureDisabled('CoreMainMenuDelegate_CoreSiteHome');
  }

  /** @param frontpageItemIds The site's setting "frontpageloggedin". */
  getFrontPageItems(frontpageItemIds?: string): CoreSiteHomeItem[] {
    return getItems(frontpageItemIds, CoreSites.getCurrentSite());
  }

  private getItemsOfSite(site: CoreSite): CoreSiteHomeItem[] {
    return getItems(site.getStoredConfig('frontpageloggedin'), site);
  }

  private async hasContent(site: CoreSite): Promise<boolean> {
    const siteHomeId = site.getSiteHomeId();
    try {
      // The first page of the app waits for this. If the site can't be reached, an old answer would not tell more than
      // the settings.
      const preSets = { emergencyCache: false, updateInBackground: true };
      const sections = await CoreCourse.getSections(siteHomeId, false, true, preSets, site.getId());
      if (sections.some(({ summary, modules }) => !!summary || modules.length > 0)) return true;
      return (
        sections.length > 0 &&
        CoreSites.isCurrentSite(site.getId()) &&
        (await CoreBlockHelper.hasCourseBlocks(siteHomeId))
      );
    } catch {
      // the settings then decide whether the front page is shown
      return false;
    }
  }
}

export const CoreSiteHome = makeSingletonProxy(CoreSiteHomeProvider);

function getItems(itemIds = '', site?: CoreSite): CoreSiteHomeItem[] {
  const { NEWS_ITEMS, COMBO_LIST, LIST_OF_CATEGORIES, COURSE_SEARCH_BOX } = CoreSiteHomeFrontPageItem;
  const newsItems = site?.getStoredConfig('newsitems');
  const isShown = (code: number): boolean => {
    if (code === NEWS_ITEMS) return !!newsItems && newsItems !== '0';
    if (code === COURSE_SEARCH_BOX) return !CoreCourses.isSearchCoursesDisabledInSite(site);
    return code in CoreSiteHomeFrontPageItem;
  };
  const codes = itemIds
    .split(',')
    .map((id) => parseInt(id, 10))
    .filter(isShown)
    .map((code) => (code === COMBO_LIST ? LIST_OF_CATEGORIES : code));
  return [...new Set(codes)].map((code) => CoreSiteHomeFrontPageItem[code] as CoreSiteHomeItem);
}

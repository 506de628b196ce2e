/*
 * Turns links to a site's front page into a navigation to its tab in the app. `handles` selects by
 * the form of the relative address, `isEnabled` then checks the course ID, and `getActions` builds
 * the navigation. `getSiteUrl` works on the full address instead, with the broader `pattern`.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreMainMenuHomeHandlerService } from '@/core/features/mainmenu/services/handlers/mainmenu';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSiteHome } from '../sitehome';
import { CoreSiteHomeHomeHandlerService } from './sitehome-home';

/** Matches only the front page, as other folders of a site also have an index.php. */
const FRONT_PAGE = /^(\/index\.php|\/?\?redirect=0)/;
/**
 * Accepts the page of any course. `isEnabled` sorts out those that aren't the site home.
 */
const COURSE_PAGE = /\/course\/view\.php.*[?&]id=\d+/;

/** Opens links to the front page of a site. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreSiteHomeIndexLinkHandler';
  /**
   * The same name that `isDisabledInSite` asks the site about, so change both together.
   */
  override featureName = 'CoreMainMenuDelegate_CoreSiteHome';
  override pattern = /\/course\/view\.php.*([?&]id=\d+)|\/index\.php(\?redirect=0)?|\/?\?redirect=0/;

  override handles(url: string): boolean {
    return FRONT_PAGE.test(url) || COURSE_PAGE.test(url);
  }

  override getSiteUrl(url: string): string | undefined {
    // the position in the full address, not in the relative one
    const position = this.pattern ? url.search(this.pattern) : -1;
    // Everything before the match is the site's address. No match gives -1, and so undefined.
    return position < 0 ? undefined : url.slice(0, position);
  }

  override async isEnabled(siteId: string, url: string, params: CoreContentLinksParams): Promise<boolean> {
    const courseId = parseInt(params['id'], 10);
    // A missing ID is parsed to NaN, so the form of the address decides. With a site home of 1,
    // "id=2" is refused below before availability is looked up.
    if (!courseId) return FRONT_PAGE.test(url);
    return courseId === (await CoreSites.getSiteHomeId(siteId)) && CoreSiteHome.isAvailable(siteId);
  }

  override getActions(siteIds: string[], url: string): CoreLinkHandlerAction[] {
    // "#inst12" gives 12. Without such an ending the result is NaN and no params are passed.
    const blockInstanceId = parseInt(url.match(/#inst(\d+)/)?.[1] ?? '', 10);
    const params = blockInstanceId ? { blockInstanceId } : {};
    const path = `/${CoreMainMenuHomeHandlerService.PAGE_NAME}/${CoreSiteHomeHomeHandlerService.PAGE_NAME}`;
    return [
      { action: (siteId) => CoreNavigator.navigateToSitePath(path, { preferCurrentTab: false, siteId, params }) },
    ];
  }
}

export const CoreSiteHomeIndexLinkHandler = makeSingletonProxy(CoreSiteHomeIndexLinkHandlerService);

/*
 * Turns the address of the site's blog page into a visit to the blog page of the app. The base
 * class gets the pattern and the feature name, and getActions translates the parameters of the
 * address by means of the PARAMS table. The resulting action carries them along to the site that
 * is chosen when it runs.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BLOG_FEATURE_NAME, ADDON_BLOG_PAGE_NAME } from '../../constants';
import { areBlogsEnabled } from '../is-enabled';

/** What the site calls the parameters of the page. */
const PARAMS = {
  userId: 'userid',
  cmId: 'modid',
  courseId: 'courseid',
  entryId: 'entryid',
  groupId: 'groupid',
  tagId: 'tagid',
};

/** Opens links to blog entries. */
@Injectable({ providedIn: 'root' })
export class AddonBlogIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonBlogIndexLinkHandler';
  override featureName = ADDON_BLOG_FEATURE_NAME;
  override pattern = /\/blog\/index\.php/;

  override getActions(
    _siteIds: string[],
    _url: string,
    params: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    // A parameter that is missing or doesn't begin with a number is left out instead of being
    // passed on as NaN. For example, userid=5&tagid=x gives { userId: 5 }.
    const pageParams = Object.fromEntries(
      Object.entries(PARAMS).flatMap(([name, siteName]) => {
        const value = parseInt(params[siteName] ?? '', 10);
        return isNaN(value) ? [] : [[name, value]];
      }),
    );
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(`/${ADDON_BLOG_PAGE_NAME}`, { siteId, params: pageParams }),
      },
    ];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return areBlogsEnabled(siteId);
  }
}

export const AddonBlogIndexLinkHandler = makeSingletonProxy(AddonBlogIndexLinkHandlerService);

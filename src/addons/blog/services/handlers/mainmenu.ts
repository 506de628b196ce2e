/*
 * Puts the blog into the main menu for sites that have blogs, and tells the menu which icon, title
 * and page to use.
 */
import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BLOG_PAGE_NAME } from '../../constants';
import { areBlogsEnabled } from '../is-enabled';

/** The blog of the whole site as a tab of the main menu. */
@Injectable({ providedIn: 'root' })
export class AddonBlogMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = ADDON_BLOG_PAGE_NAME;

  name = 'AddonBlog';
  priority = 500;

  async isEnabled(): Promise<boolean> {
    // Without a site id the question goes to CoreSites.getSite with undefined, as in the other
    // handlers that concern no particular site.
    return areBlogsEnabled();
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return {
      icon: 'far-newspaper',
      title: 'addon.blog.siteblogheading',
      page: ADDON_BLOG_PAGE_NAME,
      class: 'addon-blog-handler',
    };
  }
}

export const AddonBlogMainMenuHandler = makeSingletonProxy(AddonBlogMainMenuHandlerService);

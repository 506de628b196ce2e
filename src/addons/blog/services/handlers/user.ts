/*
 * Adds an entry to user profiles and to the user menu that opens the blog page filtered by that
 * user. Whether it appears depends on the site having blogs and, for each of the two places, on a
 * feature of its own that the site can disable. The action passes on the course as well, if there
 * is one.
 */
import { Injectable } from '@angular/core';
import {
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BLOG_FEATURE_NAME, ADDON_BLOG_MENU_FEATURE_NAME, ADDON_BLOG_PAGE_NAME } from '../../constants';
import { areBlogsEnabled } from '../is-enabled';

/** Leads from a profile, and from the user menu, to what that person has written. */
@Injectable({ providedIn: 'root' })
export class AddonBlogUserHandlerService implements CoreUserDelegateHandler {
  readonly name = 'AddonBlog';
  readonly priority = 200;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;

  async isEnabled(): Promise<boolean> {
    return areBlogsEnabled();
  }

  async isEnabledForContext(context: CoreUserHandlerContext): Promise<boolean> {
    const feature =
      context === CoreUserHandlerContext.USER_MENU ? ADDON_BLOG_MENU_FEATURE_NAME : ADDON_BLOG_FEATURE_NAME;
    // The comparison with false matters: without a current site the result is undefined, and the
    // entry stays hidden.
    return CoreSites.getCurrentSite()?.isFeatureDisabled(feature) === false;
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'far-newspaper',
      title: 'addon.blog.blogentries',
      class: 'addon-blog-handler',
      action: (event, { id: userId }, _, courseId) => {
        // The tap is used up here, so that neither the default action nor a handler further out
        // reacts to it as well.
        event.preventDefault();
        event.stopPropagation();
        void CoreNavigator.navigateToSitePath(`/${ADDON_BLOG_PAGE_NAME}`, { params: { courseId, userId } });
      },
    };
  }
}

export const AddonBlogUserHandler = makeSingletonProxy(AddonBlogUserHandlerService);

/*
 * Turns an address of forum/post.php that carries a forum id into one action, which opens the form
 * of a new discussion in that forum. The forum id is first exchanged for the course and module ids
 * that the app's own path is made of, then the module is read and handed to the page. isEnabled
 * turns down addresses without the id, so the action can rely on having one.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FORUM_FEATURE_NAME, ADDON_MOD_FORUM_PAGE_NAME } from '../../constants';

/** Opens links to the form of a new discussion. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPostLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModForumPostLinkHandler';
  override featureName = ADDON_MOD_FORUM_FEATURE_NAME;
  /**
   * Other parameters may come first: "/mod/forum/post.php?groupid=2&forum=5" matches,
   * "/mod/forum/post.php?reply=7" doesn't.
   */
  override pattern = /\/mod\/forum\/post\.php.*([?&](forum)=\d+)/;

  override getActions(_siteIds: string[], _url: string, { forum }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          const modal = await CoreDomUtils.showModalLoading();
          try {
            const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
            const { id, course, instance } = await CoreCourse.getModuleBasicInfoByInstance(
              Number(forum),
              'forum',
              options,
            );
            // on a tablet, the form opens beside the list of discussions, which needs the module
            const module = await CoreCourse.getModule(id, course, undefined, false, false, siteId);
            await CoreNavigator.navigateToSitePath(`${ADDON_MOD_FORUM_PAGE_NAME}/${course}/${id}/new/0`, {
              siteId,
              params: { forumId: instance, module },
            });
          } finally {
            // Runs after a failure too, so that the loading dialog doesn't stay open; the error
            // still goes on to the caller.
            void modal.dismiss();
          }
        },
      },
    ];
  }

  override async isEnabled(_siteId: string, _url: string, { forum }: CoreContentLinksParams): Promise<boolean> {
    return forum !== undefined;
  }
}

export const AddonModForumPostLinkHandler = makeSingletonProxy(AddonModForumPostLinkHandlerService);

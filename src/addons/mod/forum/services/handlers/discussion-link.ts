/*
 * Turns a link to a discussion into an action that opens its page in the app. The ids for the page
 * are gathered from the link's parameters and from the data that came with it, and travel as
 * navigation parameters. When the action runs, it invalidates the stored posts and only then
 * navigates, so the page reads them anew if it can.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type {
  CoreContentLinksData,
  CoreContentLinksParams,
  CoreLinkHandlerAction,
} from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FORUM_FEATURE_NAME, ADDON_MOD_FORUM_PAGE_NAME } from '../../constants';
import { postIdOf } from './post-anchor';

/** Opens links to discussions, and to posts in them. */
@Injectable({ providedIn: 'root' })
export class AddonModForumDiscussionLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModForumDiscussionLinkHandler';
  override featureName = ADDON_MOD_FORUM_FEATURE_NAME;
  /**
   * The d must follow ? or & directly: discuss.php?d=12 matches, discuss.php?id=12 doesn't.
   */
  override pattern = /\/mod\/forum\/discuss\.php.*([&?]d=\d+)/;

  override getActions(
    _siteIds: string[],
    url: string,
    { d, courseid, cid, parent }: Partial<CoreContentLinksParams>,
    courseId?: number,
    data: CoreContentLinksData = {},
  ): CoreLinkHandlerAction[] {
    // Data that names a post wins over the link. If neither does, the number is 0 or NaN, and the
    // spread below leaves postId out.
    const postId = Number(data['postid'] ?? postIdOf(url));
    const params = {
      forumId: numberOf(data['instance']),
      cmId: numberOf(data['cmid']),
      courseId: courseId || numberOf(courseid ?? cid),
      ...(postId && { postId }),
      ...(parent && { parent: Number(parent) }),
    };
    return [
      {
        action: async (siteId) => {
          const discussionId = parseInt(d ?? '', 10);
          // Loaded when the link is opened, so registering the handler doesn't pull in the forum
          // service.
          const { AddonModForum } = await import('../forum');
          // a notification tells of a post that the device may not have yet
          await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionPosts(discussionId, undefined, siteId));
          await CoreNavigator.navigateToSitePath(`${ADDON_MOD_FORUM_PAGE_NAME}/discussion/${discussionId}`, {
            siteId,
            params,
          });
        },
      },
    ];
  }
}

export const AddonModForumDiscussionLinkHandler = makeSingletonProxy(AddonModForumDiscussionLinkHandlerService);

/**
 * Empty, unreadable and zero values all become undefined, as 0 is no usable id here: "12" gives
 * 12, "0" gives undefined.
 */
const numberOf = (value: unknown): number | undefined => Number(value) || undefined;

/*
 * Ties the tag area "mod_forum/forum_posts" to the shared feed handler: the class sets only a name
 * and a type, and inherits everything else.
 */
import { Injectable } from '@angular/core';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the posts that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModForumTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonModForumTagAreaHandler';
  type = 'mod_forum/forum_posts';
}

export const AddonModForumTagAreaHandler = makeSingletonProxy(AddonModForumTagAreaHandlerService);

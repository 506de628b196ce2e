import { type CoreGroup, CoreGroups, CoreGroupsProvider } from '@/core/services/groups';
import { CoreError } from '@/core/classes/errors/error';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_FORUM_ALL_PARTICIPANTS } from '../constants';
import { AddonModForum } from '../services/forum';
import type { AddonModForumAddPermission } from '../types';

/** Where the user can start a discussion, and what may come with it. */
export interface AddonModForumPostingGroups {
  /** Nothing in forums without groups. */
  groups?: CoreGroup[];
  canPin?: boolean;
  canCreateAttachments?: boolean;
}

/** Rejects when there is no group in which the user may write. */
export async function getPostingGroups(
  courseId: number,
  cmId: number,
  forumId: number,
): Promise<AddonModForumPostingGroups> {
  const mode = await CoreGroups.getActivityGroupMode(cmId);
  const hasGroups = mode !== CoreGroupsProvider.NOGROUPS;
  const [all, allowed] = await Promise.all([
    CoreUtils.ignoreErrors(AddonModForum.canAddDiscussionToAll(forumId, { cmId })),
    hasGroups ? CoreGroups.getActivityAllowedGroups(cmId) : undefined,
  ]);
  if (!allowed) return permissionsOf(all);

  const isVisible = mode === CoreGroupsProvider.VISIBLEGROUPS;
  let groups = allowed.groups;
  if (all?.status) {
    const everybody = {
      courseid: courseId,
      id: ADDON_MOD_FORUM_ALL_PARTICIPANTS,
      name: Translate.instant('core.allparticipants'),
    };
    groups = [everybody, ...groups];
  } else if (isVisible) {
    const answers = await Promise.all(
      groups.map(({ id }) => CoreUtils.ignoreErrors(AddonModForum.canAddDiscussion(forumId, id, { cmId }))),
    );
    // without an answer, the group is offered: the site still refuses a discussion that is not allowed
    groups = groups.filter((_, index) => answers[index]?.status ?? true);
  }
  if (!groups.length) {
    throw new CoreError(
      Translate.instant(isVisible ? 'addon.mod_forum.cannotadddiscussion' : 'addon.mod_forum.cannotadddiscussionall'),
    );
  }
  return { groups, ...permissionsOf(all) };
}

const permissionsOf = (all?: AddonModForumAddPermission): AddonModForumPostingGroups =>
  all ? { canPin: all.canpindiscussions, canCreateAttachments: all.cancreateattachment } : {};

/*
 * Supplies the list of past sessions of a chat and the paths to their messages. Loading first
 * settles which group applies, then gets the sessions, fills in missing names and shortens long
 * lists of people. The group and showAll are shared state: they decide what is loaded and what is
 * invalidated, so a change to either shows only after the next load.
 */
import {
  CoreRoutedItemsManagerSource,
  type CoreItemsPage,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreUser } from '@/core/features/user/services/user';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModChat } from '../services/chat';
import type { AddonModChatSession, AddonModChatSessionUser } from '../types';

/** A session with so many people is shown with all of them. */
const MAX_USERS = 4;
/** Of others, this many are shown first. */
const SHOWN_USERS = 3;

export interface AddonModChatListedSession extends AddonModChatSession {
  /** In seconds. */
  duration: number;
  /** All of them: `sessionusers` are those that are shown. */
  allsessionusers: AddonModChatSessionUser[];
}

/** The past sessions of a chat. */
export class AddonModChatSessionsSource extends CoreRoutedItemsManagerSource<AddonModChatListedSession> {
  groupId = 0;
  /** Whether to list also sessions in which hardly anything was said. */
  showAll = false;
  groupInfo?: CoreGroupInfo;

  constructor(
    readonly COURSE_ID: number,
    readonly CHAT_ID: number,
    readonly CM_ID: number,
  ) {
    super();
  }

  static getSourceId(courseId: number, chatId: number, cmId: number): string {
    // All three ids are part of the key, so sources of different chats are not mixed up.
    return `chat-sessions-${courseId}-${chatId}-${cmId}`;
  }

  override getItemPath({ sessionstart, sessionend }: AddonModChatListedSession): string {
    // Start and end together name a session, in the order in which the route expects them.
    return `${sessionstart}/${sessionend}`;
  }

  override getItemQueryParams(): CoreNavigationParams {
    return { chatId: this.CHAT_ID, groupId: this.groupId };
  }

  async invalidateCache(): Promise<void> {
    // Only the list for the current group and showAll is dropped. Errors are ignored, so a failure
    // here does not stop a reload.
    await CoreUtils.allPromisesIgnoringErrors([
      CoreGroups.invalidateActivityGroupInfo(this.CM_ID),
      AddonModChat.invalidateSessions(this.CHAT_ID, this.groupId, this.showAll),
    ]);
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<AddonModChatListedSession>> {
    this.groupInfo = await CoreGroups.getActivityGroupInfo(this.CM_ID);
    // Has to come before the sessions are asked for, as the group chosen so far may not be among
    // those of the activity.
    this.groupId = CoreGroups.validateGroupId(this.groupId, this.groupInfo);
    const sessions = await AddonModChat.getSessions(this.CHAT_ID, this.groupId, this.showAll, { cmId: this.CM_ID });
    // Writes the names into the user objects themselves, so both lists made below have them.
    await Promise.all(sessions.flatMap(({ sessionusers }) => sessionusers).map((user) => this.loadUserFullname(user)));
    // A session from 1000 to 1600 lasts 600 seconds. With four people all four are shown; with
    // five, three are, and allsessionusers keeps the rest.
    return {
      items: sessions.map((session) => ({
        ...session,
        duration: session.sessionend - session.sessionstart,
        allsessionusers: session.sessionusers,
        sessionusers:
          session.sessionusers.length > MAX_USERS ? session.sessionusers.slice(0, SHOWN_USERS) : session.sessionusers,
      })),
    };
  }

  private async loadUserFullname(user: AddonModChatSessionUser): Promise<void> {
    if (user.userfullname) return;
    const profile = await CoreUtils.ignoreErrors(CoreUser.getProfile(user.userid, this.COURSE_ID, true));
    // A profile that can't be had gives a text such as the one for deleted users followed by the
    // id, so the row is never without a name.
    user.userfullname = profile?.fullname ?? `${Translate.instant('core.deleteduser')} ${user.userid}`;
  }
}

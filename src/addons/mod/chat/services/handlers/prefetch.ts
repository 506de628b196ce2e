/*
 * Downloads a chat so that its past sessions can be read without a connection. The base class runs
 * the download as a package and hands back the site id, after which the work fans out from the
 * chat to its groups, to the session lists of a group, and to the messages and user profiles of a
 * session. One options object travels down this path, so the chat's reads share the same site,
 * module and reading strategy.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreGroups } from '@/core/services/groups';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { getErrorCode } from '@/core/services/utils/errors';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_CHAT_PREFETCH } from '../../constants';
import type { AddonModChatReadOptions, AddonModChatSession } from '../../types';
import { AddonModChat } from '../chat';

/** What the site answers for a group that the user is not in. */
const NOT_IN_GROUP = 'notingroup';

/** Makes the past sessions of chats available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModChatPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so that the values of the constant replace any that the base class has
    // set for the same fields.
    Object.assign(this, ADDON_MOD_CHAT_PREFETCH);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchChat(module, courseId, siteId));
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    // The sessions and messages are invalidated by the id of the chat, which is not the id of the
    // module, so the chat has to be looked up first.
    const { id } = await AddonModChat.getChat(courseId, moduleId);
    await Promise.all([AddonModChat.invalidateAllSessions(id), AddonModChat.invalidateAllSessionMessages(id)]);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    await Promise.all([AddonModChat.invalidateChats(courseId), CoreCourse.invalidateModule(module.id)]);
  }

  protected async prefetchChat(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // A download must bring what the site has now, so these reads may not be answered from the
    // stored copy.
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId, cmId: module.id };
    const [{ id }, { groups }] = await Promise.all([
      AddonModChat.getChat(courseId, module.id, options),
      CoreGroups.getActivityGroupInfo(module.id, false, undefined, siteId),
    ]);
    // An activity without groups is read once as group 0. Groups 4 and 7 lead to four lists, two
    // for 4 and two for 7; no groups lead to two lists for 0.
    const groupIds = groups.length ? groups.map((group) => group.id) : [0];
    await Promise.all(
      groupIds.flatMap((groupId) =>
        [false, true].map((showAll) => this.prefetchSessions(id, groupId, courseId, showAll, options)),
      ),
    );
  }

  /** Reads a list of sessions, and what was said in them if these are all there are. */
  protected async prefetchSessions(
    chatId: number,
    groupId: number,
    courseId: number,
    showAll: boolean,
    options: AddonModChatReadOptions,
  ): Promise<void> {
    try {
      const sessions = await AddonModChat.getSessions(chatId, groupId, showAll, options);
      // The messages are read for the full list alone. Going through the shorter list too would
      // ask for the same sessions twice.
      if (showAll)
        await Promise.all(sessions.map((session) => this.prefetchSession(chatId, session, groupId, courseId, options)));
    } catch (error) {
      // Being outside one group must not stop the download of the others. Any other error is
      // passed on and makes the whole download fail. The messages are awaited inside the try, so
      // the same holds for them.
      if (getErrorCode(error) !== NOT_IN_GROUP) throw error;
    }
  }

  protected async prefetchSession(
    chatId: number,
    { sessionstart, sessionend, sessionusers }: AddonModChatSession,
    groupId: number,
    courseId: number,
    options: AddonModChatReadOptions,
  ): Promise<void> {
    const messages = await AddonModChat.getSessionMessages(chatId, sessionstart, sessionend, groupId, options);
    // Joining both lists covers a user who appears in just one of them. The same id may be passed
    // several times.
    await CoreUser.prefetchProfiles(
      [...sessionusers, ...messages].map(({ userid }) => userid),
      courseId,
      options.siteId,
    );
  }
}

export const AddonModChatPrefetchHandler = makeSingletonProxy(AddonModChatPrefetchHandlerService);

import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_CHAT_COMPONENT, ADDON_MOD_CHAT_POLL_INTERVAL } from '../constants';
import type {
  AddonModChatChat,
  AddonModChatLatestMessages,
  AddonModChatMessage,
  AddonModChatReadOptions,
  AddonModChatSession,
  AddonModChatUser,
} from '../types';

export type * from '../types';

const PREFIX = 'AddonModChat:';
const chatsKey = (courseId: number): string => `${PREFIX}chats:${courseId}`;
const sessionsKey = (chatId: number, rest = ''): string => `${PREFIX}sessions:${chatId}:${rest}`;
const messagesKey = (chatId: number, rest = ''): string => `${PREFIX}sessionsMessages:${chatId}:${rest}`;

/** Chats: what is said now, which always comes from the site, and what was said in past sessions. */
@Injectable({ providedIn: 'root' })
export class AddonModChatProvider {
  static readonly COMPONENT = ADDON_MOD_CHAT_COMPONENT;
  static readonly POLL_INTERVAL = ADDON_MOD_CHAT_POLL_INTERVAL;

  /** @param cmId Id of the course module. */
  async getChat(
    courseId: number,
    cmId: number,
    { readingStrategy, siteId }: AddonModChatReadOptions = {},
  ): Promise<AddonModChatChat> {
    const site = await CoreSites.getSite(siteId);
    const { chats } = await site.read<{ chats: AddonModChatChat[] }>(
      'mod_chat_get_chats_by_courses',
      { courseids: [courseId] },
      preSetsFor(chatsKey(courseId), CoreSiteUpdateFrequency.RARELY, { readingStrategy }),
    );
    const chat = chats.find(({ coursemodule }) => coursemodule === cmId);
    if (!chat) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return chat;
  }

  // The room

  /** Enters the room. Answers what names the user's stay there. */
  async loginUser(chatId: number, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    return (
      await site.write<{ chatsid: string }>(
        'mod_chat_login_user',
        { chatid: chatId },
        { membersExpected: { chatsid: 'string' } },
      )
    ).chatsid;
  }

  /** @param lastTime What the last answer has told; 0 for the first question. */
  async getLatestMessages(sessionId: string, lastTime: number, siteId?: string): Promise<AddonModChatLatestMessages> {
    const site = await CoreSites.getSite(siteId);
    return site.write(
      'mod_chat_get_chat_latest_messages',
      { chatsid: sessionId, chatlasttime: lastTime },
      { membersExpected: { messages: 'object' } },
    );
  }

  /** @param beepId Id of the user to beep, with an empty message; 0 for nobody. */
  async sendMessage(sessionId: string, message: string, beepId: number, siteId?: string): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const params = { chatsid: sessionId, messagetext: message, beepid: String(beepId) };
    const preSets: CoreSiteWSPreSets = { skipQueue: true, membersExpected: { messageid: 'number' } };
    return (await site.write<{ messageid: number }>('mod_chat_send_chat_message', params, preSets)).messageid;
  }

  /** Who is in the room. */
  async getChatUsers(
    sessionId: string,
    { cmId, readingStrategy, siteId }: AddonModChatReadOptions = {},
  ): Promise<{ users: AddonModChatUser[] }> {
    const site = await CoreSites.getSite(siteId);
    return site.read(
      'mod_chat_get_chat_users',
      { chatsid: sessionId },
      {
        component: ADDON_MOD_CHAT_COMPONENT,
        componentId: cmId,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy || CoreSitesReadingStrategy.PREFER_NETWORK),
      },
    );
  }

  /** Adds names and pictures to messages. Changes the messages themselves. */
  async getMessagesUserData(
    messages: AddonModChatMessage[],
    courseId: number,
    siteId?: string,
  ): Promise<AddonModChatMessage[]> {
    // each profile is read once, as people write more than one message
    const ids = [...new Set(messages.map(({ userid }) => userid))];
    const profiles = new Map(
      await Promise.all(
        ids.map(
          async (id) => [id, await CoreUtils.ignoreErrors(CoreUser.getProfile(id, courseId, true, siteId))] as const,
        ),
      ),
    );
    for (const message of messages) {
      const profile = profiles.get(message.userid);
      message.userfullname = profile?.fullname ?? `${Translate.instant('core.deleteduser')} ${message.userid}`;
      message.userprofileimageurl = profile?.profileimageurl;
    }
    return messages;
  }

  // Past sessions

  /** @param showAll Whether to list also those in which hardly anything was said. */
  async getSessions(
    chatId: number,
    groupId = 0,
    showAll = false,
    options: AddonModChatReadOptions = {},
  ): Promise<AddonModChatSession[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { sessions } = await site.read<{ sessions: AddonModChatSession[] }>(
      'mod_chat_get_sessions',
      { chatid: chatId, groupid: groupId, showall: showAll },
      preSetsFor(sessionsKey(chatId, `${groupId}:${showAll ? 1 : 0}`), CoreSiteUpdateFrequency.SOMETIMES, options),
    );
    return sessions;
  }

  async getSessionMessages(
    chatId: number,
    sessionStart: number,
    sessionEnd: number,
    groupId = 0,
    options: AddonModChatReadOptions = {},
  ): Promise<AddonModChatMessage[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { messages } = await site.read<{ messages: AddonModChatMessage[] }>(
      'mod_chat_get_session_messages',
      { chatid: chatId, sessionstart: sessionStart, sessionend: sessionEnd, groupid: groupId },
      preSetsFor(messagesKey(chatId, `${sessionStart}:${groupId}`), CoreSiteUpdateFrequency.RARELY, options),
    );
    return messages;
  }

  // Views

  async logView(chatId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_chat_view_chat', { chatid: chatId }, ADDON_MOD_CHAT_COMPONENT, chatId, siteId);
  }

  /** @param period Of the session that is read; nothing for the list of all. */
  async logViewSessions(cmId: number, period?: { start: number; end: number }): Promise<void> {
    await CoreCourseLogHelper.log('mod_chat_view_sessions', { cmid: cmId, ...period }, ADDON_MOD_CHAT_COMPONENT, cmId);
  }

  // What is to be read from the site again

  async invalidateChats(courseId: number, siteId?: string): Promise<void> {
    await invalidate(chatsKey(courseId), siteId);
  }

  async invalidateSessions(chatId: number, groupId = 0, showAll = false, siteId?: string): Promise<void> {
    await invalidate(sessionsKey(chatId, `${groupId}:${showAll ? 1 : 0}`), siteId);
  }

  async invalidateAllSessions(chatId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(sessionsKey(chatId), siteId);
  }

  async invalidateSessionMessages(chatId: number, sessionStart: number, groupId = 0, siteId?: string): Promise<void> {
    await invalidate(messagesKey(chatId, `${sessionStart}:${groupId}`), siteId);
  }

  async invalidateAllSessionMessages(chatId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(messagesKey(chatId), siteId);
  }
}

export const AddonModChat = makeSingletonProxy(AddonModChatProvider);

const preSetsFor = (
  cacheKey: string,
  updateFrequency: CoreSiteUpdateFrequency,
  { cmId, readingStrategy }: AddonModChatReadOptions,
): CoreSiteWSPreSets => ({
  cacheKey,
  updateFrequency,
  component: ADDON_MOD_CHAT_COMPONENT,
  componentId: cmId,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});

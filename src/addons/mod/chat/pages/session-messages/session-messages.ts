/*
 * Shows what was said in one past session, which the route names by chat, start, end and group.
 * The parameters are read before anything is requested, because the requests and the cache key are
 * built from them. The first load and a refresh then take the same path: fetch, leave out beeps
 * meant for others, add names and pictures, format, show. Names of beeped users follow later, one
 * by one, without holding up the list.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { AddonModChat } from '../../services/chat';
import { AddonModChatHelper } from '../../services/chat-helper';
import type { AddonModChatFormattedMessage } from '../../types';

/** What was said in a past session. */
@Component({
  selector: 'page-addon-mod-chat-session-messages',
  templateUrl: './session-messages.html',
  standalone: false,
})
export class AddonModChatSessionMessagesPage implements OnInit {
  courseId = 0;
  cmId = 0;
  /** Nothing while they could not be loaded. */
  messages?: AddonModChatFormattedMessage[];
  loaded = false;

  private chatId = 0;
  private sessionStart = 0;
  private sessionEnd = 0;
  private groupId = 0;
  private readonly currentUserId = CoreSites.getCurrentSiteUserId();
  private readonly route = inject(ActivatedRoute);
  /**
   * Made once per page, so that a refresh, which passes through the same path, doesn't count as
   * another view.
   */
  private readonly logView = CoreTime.once(() => this.performLogView());

  async ngOnInit(): Promise<void> {
    const { route } = this;
    // Throws if the parameter is missing, which the catch below turns into a message and the way
    // back.
    const id = (name: string): number => CoreNavigator.getRequiredRouteNumberParam(name, { route });
    try {
      this.courseId = id('courseId');
      this.cmId = id('cmId');
      this.sessionStart = id('sessionStart');
      this.sessionEnd = id('sessionEnd');
      this.chatId = id('chatId');
      // The group may be missing, and 0 then stands in its place, in the request as well as in the
      // cache key.
      this.groupId = CoreNavigator.getRouteNumberParam('groupId', { route }) ?? 0;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      // Going on would ask the site for a session with ids that are still 0.
      return;
    }
    await this.fetchMessages();
  }

  async refreshMessages(refresher?: CoreRefresher | null): Promise<void> {
    // if this fails, the stored messages are shown
    await CoreUtils.ignoreErrors(AddonModChat.invalidateSessionMessages(this.chatId, this.sessionStart, this.groupId));
    // Handles its own errors, so the refresher is completed after a failure too.
    await this.fetchMessages();
    await refresher?.complete();
  }

  private async fetchMessages(): Promise<void> {
    const { chatId, sessionStart, sessionEnd, groupId, cmId, courseId, currentUserId } = this;
    try {
      // The end is sent to the site but isn't part of the cache key: start 1000 and group 0 give a
      // key that ends in "1000:0". That is why a refresh can invalidate the messages without
      // naming the end.
      const all = await AddonModChat.getSessionMessages(chatId, sessionStart, sessionEnd, groupId, { cmId });
      const messages = all.filter((message) => AddonModChatHelper.isForUser(message, currentUserId));
      // Writes into the messages themselves, so the result isn't needed.
      await AddonModChat.getMessagesUserData(messages, courseId);
      // Begins with an empty list because each answer holds the whole session; adding to the shown
      // messages would double them on a refresh. The first message has none before it and
      // therefore shows its date.
      this.messages = AddonModChatHelper.addMessages(currentUserId, [], messages);
      this.loadBeepNames();
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true);
    }
    this.loaded = true;
  }

  private loadBeepNames(): void {
    this.messages
      ?.filter((message) => AddonModChatHelper.beepsSomebody(message, this.currentUserId))
      .forEach(async (message) => {
        const { beep = '' } = message;
        const id = parseInt(beep, 10);
        const profile = isNaN(id)
          ? undefined
          : await CoreUtils.ignoreErrors(CoreUser.getProfile(id, this.courseId, true));
        // A beep of "12" shows the full name of user 12, or "12" itself if the profile can't be
        // read.
        message.beepWho = profile?.fullname ?? beep;
        // A new list makes the view look at the messages again; changing a name inside one of them
        // would not.
        this.messages = [...(this.messages ?? [])];
      });
  }

  private async performLogView(): Promise<void> {
    const { cmId, chatId: chatid, sessionStart: start, sessionEnd: end } = this;
    // the analytics event is sent even if the site can't log the view
    await CoreUtils.ignoreErrors(AddonModChat.logViewSessions(cmId, { start, end }));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_chat_view_sessions',
      name: Translate.instant('addon.mod_chat.messages'),
      data: { chatid, category: 'chat', start, end },
      url: `/mod/chat/report.php?id=${cmId}&start=${start}&end=${end}`,
    });
  }
}

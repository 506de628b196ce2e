import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_CHAT_BEEP_ALL } from '../constants';
import type { AddonModChatFormattedMessage } from '../types';

const dayOf = ({ timestamp }: AddonModChatFormattedMessage): string => new Date(timestamp * 1000).toDateString();

/** Prepares messages for the screen. */
@Injectable({ providedIn: 'root' })
export class AddonModChatHelperProvider {
  /**
   * Decides how to show a message. The one before it loses its tail when the same person goes on.
   *
   * @param previous Nothing for the first one.
   */
  formatMessage(
    currentUserId: number,
    message: AddonModChatFormattedMessage,
    previous?: AddonModChatFormattedMessage,
  ): AddonModChatFormattedMessage {
    const showDate = !previous || dayOf(message) !== dayOf(previous);
    const special = !!message.system || !!message.issystem || !!message.beep;
    const goesOn = !!previous && !previous.special && !special && !showDate && previous.userid === message.userid;
    if (goesOn) previous.showTail = false;
    return Object.assign(message, {
      showDate,
      special,
      showUserData: !special && !goesOn && message.userid !== currentUserId,
    });
  }

  /**
   * Adds new messages at the end. Answers a new list, so that the component only looks at all messages when some have
   * come.
   */
  addMessages(
    currentUserId: number,
    messages: AddonModChatFormattedMessage[],
    added: AddonModChatFormattedMessage[],
  ): AddonModChatFormattedMessage[] {
    const all = [...messages];
    for (const message of added)
      all.push(Object.assign(this.formatMessage(currentUserId, message, all.at(-1)), { showTail: true }));
    return all;
  }

  /** Whether there is something to show: nobody has to know whom others beep. */
  isForUser({ userid, beep }: AddonModChatFormattedMessage, currentUserId: number): boolean {
    return !beep || userid === currentUserId || [ADDON_MOD_CHAT_BEEP_ALL, String(currentUserId)].includes(beep);
  }

  /** Whether the user beeps somebody, whose name is to be shown. */
  beepsSomebody({ userid, beep }: AddonModChatFormattedMessage, currentUserId: number): boolean {
    return !!beep && beep !== ADDON_MOD_CHAT_BEEP_ALL && userid === currentUserId;
  }
}

export const AddonModChatHelper = makeSingletonProxy(AddonModChatHelperProvider);

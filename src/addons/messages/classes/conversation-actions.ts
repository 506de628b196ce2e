/*
 * Carries out what the user picks in an open conversation, from showing its people to starring,
 * muting and deleting. The methods read the conversation from the shared `open` object when they
 * are called, and a changed flag is written back into it. `busyWith` names the running action,
 * except while a single message is deleted, which shows a loading modal instead. Changed flags and
 * a deleted conversation are announced by an event for the site. The delete methods leave it to
 * the caller to act on their answer.
 */
import type { AlertInput } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MESSAGES_OPEN_CONVERSATION, ADDON_MESSAGES_UPDATE_CONVERSATION_LIST } from '../constants';
import { AddonMessages } from '../services/messages';
import { AddonMessagesSync } from '../services/messages-sync';
import { type AddonMessagesMemberActionName, changeMember } from './member-actions';
import type { AddonMessagesListedMessage } from './message-list';
import type { AddonMessagesOpenConversation } from './open-conversation';

/** What the menu and the footer of an open conversation offer. */
export class AddonMessagesConversationActions {
  /** What is going on. */
  busyWith?: 'favourite' | 'mute' | 'delete' | 'member';

  constructor(
    private readonly open: AddonMessagesOpenConversation,
    private readonly siteId: string,
  ) {}

  /** Shows the other person, or who is in the group. */
  async viewInfo(): Promise<void> {
    const { conversationId, isGroup, userId } = this.open;
    if (!isGroup) return void CoreNavigator.navigateToSitePath('/user/profile', { params: { userId } });

    // Imported only when a group is shown, so that its code isn't loaded together with this class.
    const { AddonMessagesConversationInfoComponent } =
      await import('../components/conversation-info/conversation-info');
    const chosenId = await CoreDomUtils.openSideModal<number>({
      component: AddonMessagesConversationInfoComponent,
      componentProps: { conversationId },
    });
    // The modal was closed without choosing anybody.
    if (chosenId === undefined) return;
    // In the split view of a tablet an event passes the choice on to whoever listens; elsewhere
    // the discussion is opened by its path.
    if (CoreNavigator.isCurrentPathInTablet('**/messages/group-conversations/discussion/**')) {
      CoreEvents.trigger(ADDON_MESSAGES_OPEN_CONVERSATION, { userId: chosenId }, this.siteId);
    } else {
      void CoreNavigator.navigateToSitePath(`/messages/discussion/user/${chosenId}`);
    }
  }

  async changeFavourite(closeMenu: () => void): Promise<void> {
    await this.changeFlag('favourite', 'isfavourite', 'Error changing favourite state.', (id, value) =>
      AddonMessages.setFavouriteConversation(id, value),
    );
    // Also reached after a failure, because `changeFlag` shows errors itself and doesn't throw
    // them again.
    closeMenu();
  }

  async changeMute(closeMenu: () => void): Promise<void> {
    await this.changeFlag('mute', 'ismuted', 'Error changing muted state.', (id, value) =>
      AddonMessages.muteConversation(id, value),
    );
    closeMenu();
  }

  async changeMember(name: AddonMessagesMemberActionName): Promise<void> {
    await changeMember(name, this.open.otherMember, (isBusy) => (this.busyWith = isBusy ? 'member' : undefined));
  }

  /** Answers whether the user wants it, and the site has done it. */
  async deleteConversation(closeMenu: () => void): Promise<boolean> {
    const { conversation, isSelf } = this.open;
    if (!conversation) return false;
    // Kept apart from the deletion below, so that a cancelled question ends without an error
    // message and leaves the menu open.
    try {
      await CoreDomUtils.showDeleteConfirm(
        isSelf ? 'addon.messages.deleteallselfconfirm' : 'addon.messages.deleteallconfirm',
      );
    } catch {
      // the user has thought better of it
      return false;
    }

    this.busyWith = 'delete';
    try {
      await AddonMessages.deleteConversation(conversation.id);
      CoreEvents.trigger(
        ADDON_MESSAGES_UPDATE_CONVERSATION_LIST,
        { conversationId: conversation.id, action: 'delete' },
        this.siteId,
      );
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error deleting conversation.');
      return false;
    } finally {
      // Runs after success and failure alike, before the caller gets its answer.
      this.busyWith = undefined;
      closeMenu();
    }
  }

  /** As `deleteConversation`. */
  async deleteMessage(message: AddonMessagesListedMessage): Promise<boolean> {
    const { conversation, isSelf } = this.open;
    const canDeleteForAll = !!conversation?.candeletemessagesforallusers;
    // The longer warning is for a message already sent, in a conversation with others, where the
    // user can't delete it for everyone.
    const question =
      message.pending || canDeleteForAll || isSelf ? 'core.areyousure' : 'addon.messages.deletemessageconfirmation';
    const label = Translate.instant('addon.messages.deleteforeveryone');
    // The box is left out for a pending message, which the others haven't received yet.
    const inputs: AlertInput[] =
      canDeleteForAll && !message.pending
        ? [{ type: 'checkbox', name: 'deleteforall', checked: false, value: true, label }]
        : [];
    // A cancelled question lands in the same catch as a failed deletion, and both answer false.
    try {
      const answer = await CoreDomUtils.showDeleteConfirm(question, undefined, { inputs });
      const modal = await CoreDomUtils.showModalLoading('core.deleting', true);
      try {
        // Awaited before the deletion: if it fails, the message isn't deleted. A pending message
        // skips it.
        if (!message.pending) await AddonMessagesSync.clearDoubts(this.open);
        // A ticked box arrives as the first entry of an array. An unticked or absent one leads to
        // false, so the message isn't deleted for everyone.
        await AddonMessages.deleteMessage(message, Array.isArray(answer) && !!answer[0]);
      } finally {
        // This inner `finally` runs before the outer catch, so the loading modal is told to close
        // before an error is shown.
        void modal.dismiss();
      }
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errordeletemessage', true);
      return false;
    }
  }

  /**
   * Shared by favourite and mute: turns the flag around, asks the site through `change`, and tells
   * the lists only once that has worked.
   */
  private async changeFlag(
    action: 'favourite' | 'mute',
    flag: 'isfavourite' | 'ismuted',
    defaultError: string,
    change: (id: number, value: boolean) => Promise<void>,
  ): Promise<void> {
    const { conversation } = this.open;
    if (!conversation) return;
    const { id } = conversation;
    // Worked out once, so that the site, the open conversation and the event get the same value. A
    // missing flag counts as off and becomes true.
    const value = !conversation[flag];
    this.busyWith = action;
    try {
      await change(id, value);
      // Set only after the site has agreed, so a failure leaves nothing to undo.
      conversation[flag] = value;
      // updates the stored conversation, for when there is no connection
      void CoreUtils.ignoreErrors(AddonMessages.getConversation(id, undefined, true));
      CoreEvents.trigger(ADDON_MESSAGES_UPDATE_CONVERSATION_LIST, { conversationId: id, action, value }, this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, defaultError);
    }
    this.busyWith = undefined;
  }
}

import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MESSAGES_MEMBER_INFO_CHANGED } from '../constants';
import { AddonMessages } from '../services/messages';
import type { AddonMessagesConversationMember } from '../types';

interface MemberAction {
  /** Completes the error for a call without a member, as "blocked". */
  done: string;
  run(userId: number): Promise<void>;
  /** Key of what the user is asked before. */
  question?: string;
  /** Key of the button that says yes. */
  button?: string;
}

const ACTIONS = {
  blockUser: {
    done: 'blocked',
    question: 'addon.messages.blockuserconfirm',
    button: 'addon.messages.blockuser',
    run: (id) => AddonMessages.blockContact(id),
  },
  unblockUser: {
    done: 'unblocked',
    question: 'addon.messages.unblockuserconfirm',
    button: 'addon.messages.unblockuser',
    run: (id) => AddonMessages.unblockContact(id),
  },
  createContactRequest: {
    done: 'requested',
    question: 'addon.messages.addcontactconfirm',
    button: 'core.add',
    run: (id) => AddonMessages.createContactRequest(id),
  },
  removeContact: {
    done: 'removed',
    question: 'addon.messages.removecontactconfirm',
    button: 'core.remove',
    run: (id) => AddonMessages.removeContact(id),
  },
  confirmContactRequest: { done: 'confirmed', run: (id) => AddonMessages.confirmContactRequest(id) },
  declineContactRequest: { done: 'declined', run: (id) => AddonMessages.declineContactRequest(id) },
} satisfies Record<string, MemberAction>;

export type AddonMessagesMemberActionName = keyof typeof ACTIONS;

/**
 * Pages that show the member are told by an event.
 *
 * @param setBusy Called when it begins, and when it ends.
 */
export async function changeMember(
  name: AddonMessagesMemberActionName,
  member: AddonMessagesConversationMember | undefined,
  setBusy: (isBusy: boolean) => void,
): Promise<void> {
  const { done, question, button, run }: MemberAction = ACTIONS[name];
  if (!member) throw new CoreError(`No member selected to be ${done}.`);

  const params = { $a: CoreTextUtils.escapeHTML(member.fullname) };
  if (name === 'blockUser' && member.canmessageevenifblocked) {
    void CoreDomUtils.showErrorModal(Translate.instant('addon.messages.cantblockuser', params));
    return;
  }

  try {
    if (question && button)
      await CoreDomUtils.showConfirm(Translate.instant(question, params), undefined, Translate.instant(button));
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    setBusy(true);
    await run(member.id).finally(() => {
      void modal.dismiss();
      setBusy(false);
    });
  } catch (error) {
    // The site also refuses what was done before, as when the answer to an earlier call was lost. So the pages that
    // show the member have to ask how things stand.
    if (CoreUtils.isWebServiceError(error))
      CoreEvents.trigger(ADDON_MESSAGES_MEMBER_INFO_CHANGED, { userId: member.id }, CoreSites.getCurrentSiteId());
    void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
  }
}

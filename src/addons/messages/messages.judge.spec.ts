/*
 * Plays a teacher who writes and deletes messages, and checks that the site ends up with what was
 * written, once and in order. The play keeps for each addressee the works in the order of writing,
 * and each work knows which texts are accepted for it. The acts change both the page and these
 * records, then compare the page with them; onSite and afterCheck compare the site. Texts get the
 * number of their addressee in front, so all the comparisons depend on the same describe function.
 */
import {
  findBetween,
  messagingOf,
  type SiteConversation,
  visibleMessages,
} from '../../../demo-site/messages/messaging';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import type { AddonMessagesListedMessage } from './classes/message-list';
import { AddonMessagesDiscussionPage } from './pages/discussion/discussion';
import { ADDON_MESSAGES_SCHEMA } from './services/database';
import { AddonMessagesSyncCronHandler } from './services/handlers/sync-cron';
import { AddonMessagesOffline } from './services/messages-offline';

interface Addressee {
  params: { conversationId?: number; userId?: number };
  /**
   * A function, as the conversation with a stranger comes into being only with the first message.
   */
  find(): SiteConversation | undefined;
  /** What was written to them, the oldest first. */
  sent: PlayedWork[];
}

judge('everybody gets the messages that were written to them, each once, in order', {
  username: 'teacher',
  schemas: [ADDON_MESSAGES_SCHEMA],
  syncs: [AddonMessagesSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    const me = demoSite.user('teacher').id;
    const messaging = messagingOf(demoSite);
    // Taken before anything is played, so that messages the site began with don't count as written
    // here.
    const before = new Set(messaging.conversations.flatMap(({ messages }) => messages.map(({ id }) => id)));
    // Type 3 is left out: it is what somebody writes to themselves.
    const known = messaging.conversations.filter(({ type, members }) => type < 3 && members.includes(me));
    const strangers = ['aino', 'student'].map((name) => demoSite.user(name).id);
    const addressees: Addressee[] = [
      // a group, and somebody who has written already
      ...[2, 1]
        .map((type) => known.find((conversation) => conversation.type === type)!)
        .map((conversation) => ({ params: { conversationId: conversation.id }, find: () => conversation, sent: [] })),
      ...strangers
        .filter((userId) => !findBetween(messaging, me, userId))
        .map((userId) => ({ params: { userId }, find: () => findBetween(messaging, me, userId), sent: [] })),
    ];
    /** Messages that were deleted on the device while the site may have had them. They may come back or not. */
    const inDoubt = new Set<PlayedWork>();
    // "Yes" to the first addressee becomes "to 1: Yes", so the same words to two people stay
    // apart. Tags are removed because the stored text may be HTML.
    const describe = (addressee: Addressee, text: string) =>
      `to ${addressees.indexOf(addressee) + 1}: ${CoreTextUtils.cleanTags(text)}`;
    const onSite = (addressee: Addressee): string[] => {
      const conversation = addressee.find();
      return (conversation ? visibleMessages(conversation, me) : [])
        .filter(({ id, useridfrom }) => useridfrom === me && !before.has(id))
        .map(({ text }) => describe(addressee, text));
    };

    const open = async () => {
      const addressee = play.pickFrom(addressees);
      const page = play.open(AddonMessagesDiscussionPage, {}, addressee.params);
      await page.fetchData();
      check(page, addressee);
      return { page, addressee };
    };
    /** The page has what was written last. */
    const check = (page: AddonMessagesDiscussionPage, addressee: Addressee): void => {
      // without a line, a conversation that was never opened isn't known
      if (page.hasFailed || !page.open.conversation) return;
      // Works that may also be absent, those with undefined among their accepted texts, are not
      // looked for, nor are those in doubt.
      const shown = listed(page).map(({ text }) => describe(addressee, text));
      for (const work of addressee.sent) {
        if (!work.accepted.includes(undefined) && !inDoubt.has(work))
          play.expect(
            work,
            shown.find((text) => work.accepted.includes(text)),
            'the conversation',
          );
      }
    };
    // A message that still waits on the device has no id; it counts as 0, which isn't among the
    // earlier ids, and so is kept.
    const listed = ({ list }: AddonMessagesDiscussionPage): AddonMessagesListedMessage[] =>
      list.messages.filter(({ id = 0, useridfrom }) => useridfrom === me && !before.has(id));

    return {
      onSite: () => addressees.flatMap(onSite),
      afterCheck() {
        for (const addressee of addressees) {
          // The first accepted text of each work counts; a deleted work has undefined there and
          // drops out. Joining the texts makes the comparison depend on their order too.
          const wanted = addressee.sent.flatMap(({ accepted: [text] }) => text ?? []);
          const found = onSite(addressee);
          if (wanted.join() !== found.join()) play.fail(`they have another order: ${found.join()}`);
        }
      },
      acts: {
        async write() {
          const { page, addressee } = await open();
          const write = async () => {
            // "Yes" can be written several times, which shows whether equal texts are wrongly
            // taken for one message.
            const text = play.pickFrom([play.write(), play.write(), 'Yes']);
            const work = play.add();
            // Has to happen before the first await: the messages are sent side by side, and this
            // list keeps the order in which they were written.
            addressee.sent.push(work);
            play.passTime(1);
            await play.save(work, describe(addressee, text), () => page.sendMessage(text));
          };
          // people don't wait for the first one
          await Promise.all(Array.from({ length: 1 + play.pick(3) }, write));
          check(page, addressee);
          play.close(page);
        },
        async delete() {
          const { page, addressee } = await open();
          // Several messages may say "Yes", so the text wouldn't tell which work was deleted.
          const messages = listed(page).filter(({ text }) => !text.includes('Yes'));
          if (!messages.length) return false;
          const message = play.pickFrom(messages);
          // Read before the deletion, which may remove the waiting message and with it the mark
          // that it was sent.
          const waiting = await AddonMessagesOffline.getAllMessages();
          // it is deleted on the device only, as others may have read it
          const mayHaveArrived = waiting.some(({ text, wassent }) => text === message.text && wassent);
          const content = describe(addressee, message.text);
          // an earlier attempt has failed, though the site has deleted it
          if (play.line !== 'good' && !play.existing.some(({ accepted }) => accepted.includes(content))) return false;
          const work = play.find(content);
          // Comes before the page is checked, which skips the works in doubt.
          if (mayHaveArrived) inDoubt.add(work);
          // Undefined stands for a message that is gone. The callback answers false if the site
          // may have the message, as deleting it here then proves nothing about the site.
          await play.save(work, undefined, async () => {
            await page.deleteMessage(message);
            return !mayHaveArrived;
          });
          check(page, addressee);
          play.close(page);
          return true;
        },
      },
    };
  },
});

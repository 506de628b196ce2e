import { TestBed } from '@angular/core/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addMessage, findBetween, messagingOf } from '../../../../../demo-site/messages/messaging';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { playConnection } from '@/testing/demo-site';
import { AddonMessagesConversationType } from '../../constants';
import { AddonMessages } from '../../services/messages';
import { AddonMessagesMainMenuHandler } from '../../services/handlers/mainmenu';
import { useMessagePages } from '../../testing';

test('a conversation is only marked in the list while it is open', async () => {
  onTestFinished(() => page.viewport(412, 839));
  await page.viewport(1024, 768);
  const { app } = await useMessagePages('teacher');
  const marked = (): number => app.querySelectorAll('[aria-current=page]').length;

  await CoreNavigator.navigate('/main/messages/group-conversations/discussion/6');
  await vi.waitFor(() => expect(marked()).toBe(1));
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(marked()).toBe(0));
});

test('a message that is counted is also in the list', async () => {
  const { demoSite, app } = await useMessagePages('student');
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(app.textContent).toContain('And bring the model.'));
  const [ada, aino] = ['student', 'aino'].map((name) => demoSite.user(name).id);
  const state = messagingOf(demoSite);
  addMessage(state, findBetween(state, ada, aino, true)!, aino, 'Are you there?', Date.now() / 1000);
  await AddonMessagesMainMenuHandler.refreshBadge();
  await vi.waitFor(() => expect(app.textContent).toContain('Are you there?'));
});

test('without a line, a section opens that the device has', async () => {
  const { demoSite, app } = await useMessagePages('student');
  const [ada, aino] = ['student', 'aino'].map((name) => demoSite.user(name).id);
  const state = messagingOf(demoSite);
  const conversation = findBetween(state, ada, aino, true)!;
  addMessage(state, conversation, aino, 'Are you there?', Date.now() / 1000);
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(app.textContent).toContain('Are you there?'));

  // the groups are not stored, and would open now, as nobody among the people has written any more
  const { conversations } = await AddonMessages.getConversations(AddonMessagesConversationType.INDIVIDUAL);
  await Promise.all(conversations.map(({ id }) => AddonMessages.markAllConversationMessagesRead(id)));
  await AddonMessages.refreshUnreadConversationCounts();
  await CoreNavigator.navigate('/main/messages/contacts', { reset: true });
  await vi.waitFor(() => expect(app.querySelector('page-addon-messages-contacts ion-item')).toBeTruthy());
  playConnection('none');
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  await CoreNavigator.navigate('/main/messages/group-conversations', { reset: true });
  await vi.waitFor(() => expect(app.textContent).toContain('Are you there?'));
  expect(showError).not.toHaveBeenCalled();
});

/*
 * Follows one talk from the open chat into its record: a learner enters, writes a question, gets a
 * reply, leaves, and opens the newest listed session to find the question there. The steps build
 * on each other, as the past session that is opened at the end is the one held just before.
 */
import { logIn, openPractice } from './steps';
import { expect, test } from './test';

test('somebody talks in a chat, gets an answer, and finds the talk among the past sessions', async ({
  page,
  server,
}) => {
  // the test opens many pages, which takes long on a busy machine
  test.slow();
  await logIn(page, server, 'aino');
  await openPractice(page, 'Glossaries, wikis & chats');
  await page.getByText('Q&A: the open door', { exact: true }).last().tap();
  await page.getByRole('button', { name: 'Enter the chat' }).tap();

  const room = page.locator('page-addon-mod-chat-chat');
  await expect(room).toContainText('Aino Virtanen has come in');
  await room.getByRole('textbox', { name: 'Write a message' }).fill('How deep is the river?');
  await room.getByRole('button', { name: 'Send' }).tap();
  await expect(room).toContainText('I would ask the river');
  // Exactly two, so a question or an answer that is shown twice fails here.
  await expect(room.locator('core-message')).toHaveCount(2);

  await page.locator('ion-back-button:visible').last().tap();
  // Leaving the chat has to be confirmed; until then, the button for the past sessions can't be
  // reached.
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).tap();
  await page.getByRole('button', { name: 'Past sessions' }).tap();
  await page.locator('page-addon-mod-chat-sessions ion-card').first().getByText('Aino Virtanen').tap();
  await expect(page.locator('page-addon-mod-chat-session-messages')).toContainText('How deep is the river?');
});

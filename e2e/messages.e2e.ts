/*
 * Plays one conversation through a loss of connection and compares what the page shows with what
 * the demo site holds. One message goes out online, four are written offline, and a last one
 * follows once the line is back. The number of messages marked as unsent tells where they are at
 * each stage. The list on the site then proves their order, and that none is lost or doubled.
 */
import { messagingOf } from '../demo-site/messages/messaging';
import { logIn, waitForStoredApp } from './steps';
import { expect, test } from './test';

/**
 * Counts from 1, so the lookup below takes index 3 of the conversations.
 */
const WITH_SAMUEL = 4;

test('who writes without a line goes on writing: each message arrives once and in order, and is answered', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'student');
  const conversation = page.getByRole('log').last();
  const notSent = conversation.getByLabel('Not sent yet');
  const row = page.locator('addon-messages-row').filter({ hasText: 'Samuel Okafor' });
  const write = async (text: string): Promise<void> => {
    await page.getByRole('textbox', { name: 'Write a message' }).fill(text);
    await page.getByRole('button', { name: 'Send' }).tap();
    // `last()` is needed as "ok" is written twice, and an assertion on two matches would fail.
    await expect(conversation.getByText(text, { exact: true }).last()).toBeVisible();
  };

  // tries again, as a user tour may have covered the button
  await expect(async () => {
    await page.getByRole('tab', { name: /Messages/ }).tap();
    await row.tap({ timeout: 10_000 });
  }).toPass();
  await expect(conversation.getByText('Have you got my ruler?')).toBeVisible();
  await write('No, why?');
  // The first message has to leave before the line is cut, or the count below would be 5 instead
  // of 4.
  await expect(notSent).toHaveCount(0);

  await waitForStoredApp(page);
  await context.setOffline(true);
  for (const text of ['Wait', 'It is here', 'ok', 'ok']) await write(text);
  // The two equal texts count separately, so 4 also shows that they were not merged.
  await expect(notSent).toHaveCount(4);
  await page.getByRole('button', { name: 'back' }).last().tap();
  await expect(row).toContainText('You: ok');
  await row.tap();
  // The conversation is built again here, so the waiting messages have to come back from where the
  // app keeps them.
  await expect(notSent).toHaveCount(4);

  await context.setOffline(false);
  await write('I bring it tomorrow');
  await expect(notSent).toHaveCount(0);
  const sent = ['No, why?', 'Wait', 'It is here', 'ok', 'ok', 'I bring it tomorrow'];
  const { messages } = messagingOf(server.site).conversations[WITH_SAMUEL - 1];
  expect(
    messages.filter(({ useridfrom }) => useridfrom === server.site.user('student').id).map(({ text }) => text),
  ).toEqual(sent.map((text) => `<p>${text}</p>`));

  // Until an answer arrives, the last message of the other side is the question about the ruler.
  const answer = conversation.locator('core-message:not(.is-mine)').last();
  await expect(answer).not.toContainText('ruler', { timeout: 30_000 });
  await expect(conversation.locator('core-message.is-mine')).toHaveCount(sent.length);
});

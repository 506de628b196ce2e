/*
 * Follows one reply in a discussion through leaving the form, writing without a connection,
 * editing while it waits, and sending. The helpers open a forum or a discussion and fill the
 * editor. The test switches the connection off and on, and checks both what the app shows and
 * which requests the demo site has recorded.
 */
import type { Locator, Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

/**
 * Finds posts by a part of their text, so an edited post has to be looked up by its new words.
 */
const postOf = (page: Page, text: string): Locator => page.locator('addon-mod-forum-post').filter({ hasText: text });

async function openForum(page: Page, name: string): Promise<void> {
  await openPractice(page, 'Forums');
  await page.getByText(name, { exact: true }).last().tap();
}

async function openDiscussion(page: Page, name: string): Promise<void> {
  await page.locator('addon-mod-forum-index').getByText(name, { exact: true }).tap();
}

async function write(page: Page, text: string): Promise<void> {
  // `fill` replaces what the editor holds, so the later edit leaves only the new sentence.
  await page.locator('core-rich-text-editor:visible [contenteditable=true]').last().fill(text);
}

test('somebody reads a discussion, answers it without a connection, and the site gets the answer once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');

  await openForum(page, 'Bridges we know & love');
  await openDiscussion(page, 'Bridge number 3');
  // who quotes a part of a post selects it first
  const words = postOf(page, 'never looked up').getByText('never looked up');
  await words.evaluate((text) => getSelection()!.selectAllChildren(text));
  expect(await page.evaluate(() => String(getSelection()))).toContain('never looked up');
  // Looked up anew at each tap, so it still works after the discussion has been left and opened
  // again.
  const reply = postOf(page, 'never looked up').getByRole('button', { name: 'Reply' });
  await reply.tap();
  await write(page, 'Never mind.');
  // who first stays, and then leaves after all, is one page further back
  for (const answer of ['Cancel', 'OK']) {
    await page.evaluate(() => history.back());
    await page.getByRole('alertdialog').getByRole('button', { name: answer }).tap();
    // The next round starts only when the dialog is gone, or its tap could land on the one that is
    // closing.
    await expect(page.getByRole('alertdialog')).toHaveCount(0);
  }
  await openDiscussion(page, 'Bridge number 3');
  await reply.tap();
  await write(page, 'Written in a tunnel.');
  await waitForStoredApp(page);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Post to forum' }).tap();
  await expect(postOf(page, 'Written in a tunnel.')).toContainText('Not sent yet');

  await postOf(page, 'Written in a tunnel.').getByRole('button', { name: 'More options' }).tap();
  await page.getByRole('button', { name: 'Edit' }).tap();
  await write(page, 'Written in a long tunnel.');
  await page.getByRole('button', { name: 'Save changes' }).tap();
  await expect(postOf(page, 'Written in a long tunnel.')).toContainText('Not sent yet');

  await context.setOffline(false);
  await page.locator('ion-back-button:visible').last().tap();
  await openDiscussion(page, 'Bridge number 3');
  await expect(postOf(page, 'Written in a long tunnel.')).toBeVisible();
  await expect(postOf(page, 'Written in a long tunnel.')).not.toContainText('Not sent yet');
  const sent = server.site.received
    .filter(({ name }) => name === 'mod_forum_add_discussion_post')
    .map(({ params }) => params['message']);
  // The list must hold exactly one message: the first wording, sent as well, or the same answer
  // sent twice would fail here.
  expect(sent).toEqual([expect.stringContaining('long tunnel')]);
});

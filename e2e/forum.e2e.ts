import type { Locator, Page } from '@playwright/test';
import { expect, test } from './test';

const postOf = (page: Page, text: string): Locator => page.locator('addon-mod-forum-post').filter({ hasText: text });
const waitsOnDevice = (page: Page): Promise<boolean> => page.evaluate(async () => !!await caches.match('/'));

async function openForum(page: Page, name: string): Promise<void> {
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.getByRole('button', { name: 'The practice room' }).tap();
  await page.getByRole('button', { name: 'Course index' }).tap(); // the course is long
  await page.getByRole('dialog').getByRole('button', { name: 'Forums', exact: true }).tap();
  await page.getByText(name, { exact: true }).last().tap();
}

async function write(page: Page, text: string): Promise<void> {
  await page.locator('core-rich-text-editor:visible [contenteditable=true]').last().fill(text);
}

test('somebody reads a discussion, answers it without a connection, and the site gets the answer once', async ({ page, context, server }) => {
  test.slow(); // the app is brought to the device some time after the start
  await page.goto(server.url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('aino');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (tour) => tour.tap());

  await openForum(page, 'Bridges we know');
  await page.getByText('Bridge number 3', { exact: true }).tap();
  await postOf(page, 'never looked up').getByRole('button', { name: 'Reply' }).tap();
  await write(page, 'Written in a tunnel.');
  await expect.poll(() => waitsOnDevice(page), { timeout: 60_000 }).toBe(true);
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
  await page.getByText('Bridge number 3', { exact: true }).tap();
  await expect(postOf(page, 'Written in a long tunnel.')).toBeVisible();
  await expect(postOf(page, 'Written in a long tunnel.')).not.toContainText('Not sent yet');
  const sent = server.site.received.filter(({ name }) => name === 'mod_forum_add_discussion_post').map(({ params }) => params['message']);
  expect(sent).toEqual([expect.stringContaining('long tunnel')]);
});

/*
 * Ends the app at bad moments, by a reload or a crash of its page, and checks what is there at the
 * next start. A crashed page can't be used again, so both tests close it and go on in a new one
 * from `startAgain`. The new page belongs to the same browser context and so finds the storage
 * that the old one has left.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { forumsOf } from '../demo-site/forums/discussions';
import { messagingOf } from '../demo-site/messages/messaging';
import { logIn, openPractice, skipTours } from './steps';
import { expect, test } from './test';

const POSTING = 'mod_forum_add_discussion_post';

const editor = (page: Page) => page.locator('core-rich-text-editor:visible [contenteditable=true]').last();
const post = (page: Page, text: string) => page.locator('addon-mod-forum-post').filter({ hasText: text });

async function openDiscussion(page: Page): Promise<void> {
  await openPractice(page, 'Forums');
  await page.getByText('Bridges we know & love', { exact: true }).last().tap();
  await page.locator('addon-mod-forum-index').getByText('Bridge number 3', { exact: true }).tap();
}

async function openReply(page: Page): Promise<void> {
  await openDiscussion(page);
  await post(page, 'never looked up').getByRole('button', { name: 'Reply' }).tap();
}

/**
 * Doesn't log in, as the callers go straight on to the tabs of the app with the login that the
 * context has kept. Tours need a new handler, since `skipTours` only registers it for one page.
 */
async function startAgain(context: BrowserContext, url: string): Promise<Page> {
  const page = await context.newPage();
  await skipTours(page);
  await page.goto(url);
  return page;
}

test('a reply survives a reload right after the last key, and arrives once when the app ends while it is sent', async ({
  page,
  context,
  server,
}) => {
  await logIn(page, server, 'aino');
  await openReply(page);
  await editor(page).fill('Written in a hurry.');
  await page.reload();
  await page.goto(server.url);
  await openReply(page);
  await expect(editor(page)).toHaveText('Written in a hurry.');

  // the site never gets it
  const sending = new Promise((sent) =>
    page.route(`${server.site.url}/**`, (route) => {
      // The name of the function may be in the address or in the body, so both are searched. The
      // request that has it is neither continued nor answered: it hangs, and the app stays in the
      // middle of sending. All others go through.
      const request = route.request();
      return `${request.url()}${request.postData()}`.includes(POSTING) ? sent(route) : route.continue();
    }),
  );
  await page.getByRole('button', { name: 'Post to forum' }).tap();
  await sending;
  // ends the app as the system does, without letting it do anything more
  const ended = page.waitForEvent('crash');
  // The crash may keep this command from being answered, so its failure is ignored. The event,
  // awaited since the line before, tells when the page has ended.
  void (await context.newCDPSession(page)).send('Page.crash').catch(() => undefined);
  await ended;
  await page.close();

  // The route from above belonged to the closed page, so this one can reach the site with the same
  // request.
  const again = await startAgain(context, server.url);
  await openDiscussion(again);
  await expect(post(again, 'Written in a hurry.')).toHaveCount(1);
  await expect(post(again, 'Written in a hurry.')).not.toContainText('Not sent yet');
  // The request that was held back never got to the site, so the single one counted here was sent
  // after the new start.
  expect(server.site.received.filter(({ name }) => name === POSTING)).toHaveLength(1);
});

test('a text that ends the app only does so once, and none of a message in the list of conversations', async ({
  page,
  context,
  server,
}) => {
  const { posts } = forumsOf(server.site);
  // no browser can read so many rules within each other
  const text = `<style>${'a {'.repeat(20_000)}</style><p>Mind the gap.</p>`;
  for (const post of posts) post.message = text;
  for (const { messages } of messagingOf(server.site).conversations)
    for (const message of messages) message.text = text;
  await logIn(page, server, 'aino');
  const ended = page.waitForEvent('crash');
  // The page crashes somewhere along these steps, so they are not awaited, and their failure is
  // expected.
  void openDiscussion(page).catch(() => undefined);
  await ended;
  await page.close();

  const again = await startAgain(context, server.url);
  await again.getByRole('tab', { name: /Messages/ }).tap();
  // Waits for at least one match. Several conversations can show this text, which `toBeVisible`
  // would reject as ambiguous.
  await expect(again.locator('addon-messages-row').getByText('Mind the gap.')).not.toHaveCount(0);
  await openDiscussion(again);
  await expect(post(again, 'Mind the gap.')).not.toHaveCount(0);
});

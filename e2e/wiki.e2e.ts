/*
 * Tests two cases of writing in a wiki: a new page that is written offline and sent later, and a
 * page that is locked by somebody else. Both tests get there with `openWiki` and then read through
 * `wiki`, which is searched anew at each use and so follows the app from one page to the next.
 */
import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

/**
 * Ionic keeps pages that were left in the document and marks them as hidden. Without the
 * exclusion, a check could read the text of an old page.
 */
const wiki = (page: Page) => page.locator('page-addon-mod-wiki-index:not(.ion-page-hidden)').last();

async function openWiki(page: Page, name: string): Promise<void> {
  await openPractice(page, 'Glossaries, wikis & chats');
  await page.getByText(name, { exact: true }).last().tap();
}

async function write(page: Page, text: string): Promise<void> {
  await page.locator('core-rich-text-editor:visible [contenteditable=true]').last().fill(text);
  await page.getByRole('button', { name: 'Save' }).tap();
}

test('somebody follows a link to a missing page, writes it without a connection, and the site gets it once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');
  await openWiki(page, 'Our town, in our words');
  await expect(wiki(page)).toContainText('written by all of us');
  // Has to come before the connection is cut, as files of the app that are needed after that can
  // only come from the device.
  await waitForStoredApp(page);

  await wiki(page).getByText('The old tram').tap();
  await expect(page.locator('core-rich-text-editor')).toBeVisible();
  await context.setOffline(true);
  await write(page, 'It stops when it likes.');
  await expect(wiki(page)).toContainText('It stops when it likes.');
  await expect(wiki(page)).toContainText('have not been sent yet');

  await page.locator('ion-back-button:visible').last().tap();
  await context.setOffline(false);
  // Opens the page again from the list instead of staying on it, now with a connection, and
  // expects the text without the note about sending.
  await wiki(page).getByRole('button', { name: 'All pages' }).tap();
  await page.locator('ion-modal').getByText('The old tram').tap();
  await expect(wiki(page)).toContainText('It stops when it likes.');
  await expect(wiki(page)).not.toContainText('have not been sent yet');
  const sent = server.site.received
    .filter(({ name }) => name === 'mod_wiki_new_page')
    .map(({ params }) => params['title']);
  // Compares the whole list, so a page sent twice, which would give the title two times, fails as
  // well as a wrong title.
  expect(sent).toEqual(['The old tram']);
});

test('a page that somebody else is writing can only be read', async ({ page, server }) => {
  await logIn(page, server, 'chiara');
  await openWiki(page, 'Our town, in our words');
  await wiki(page).getByText('The lighthouse').tap();
  await expect(wiki(page)).toContainText('112 steps');
  await wiki(page).locator('core-context-menu ion-button').tap();
  await page.locator('ion-popover').getByText('Edit').tap();
  await expect(page.locator('ion-alert')).toContainText('Somebody else is writing this page right now');
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).tap();
  await expect(wiki(page)).toContainText('112 steps');
});

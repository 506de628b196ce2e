/*
 * Checks that a very long glossary can be ordered and searched with few requests, that an entry
 * written and changed offline reaches the site once, and that a form survives a swipe back that
 * somebody calls off. Each test logs in and opens a glossary by its name. The first two work on
 * the list through `rows`, and read the requests that the demo site has recorded.
 */
import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

/**
 * Leaves out the list of earlier searches, whose items would otherwise count as entries.
 */
const rows = (page: Page) => page.locator('addon-mod-glossary-index ion-list:not(.core-search-history) ion-item');

async function openGlossary(page: Page, name: string): Promise<void> {
  await openPractice(page, 'Glossaries, wikis & chats');
  await page.getByText(name, { exact: true }).last().tap();
}

test('five thousand words open at once, in another order, and are found', async ({ page, server }) => {
  await logIn(page, server, 'aino');
  await openGlossary(page, 'Five thousand words');
  await expect(rows(page).first()).toContainText('Abab');
  // tries again, as the choice may have moved during the tap on a busy machine
  await expect(async () => {
    await page.getByRole('button', { name: 'Order of the entries' }).tap();
    await page.locator('ion-popover').getByText('By author').tap();
    // This limit ends the wait after five seconds, so that `toPass` can begin another round.
    await expect(rows(page).first()).toContainText('Bilal Aziz', { timeout: 5000 });
  }).toPass();

  const { received } = server.site;
  // Counts by the start of the name, whatever follows it, and includes requests from repeated
  // rounds. Seven still pass.
  const read = received.filter(({ name }) => name.startsWith('mod_glossary_get_entries_by'));
  // this is enough for a few pages, but not for all entries
  expect(read.length).toBeLessThan(8);

  await page.getByRole('button', { name: 'Search', exact: true }).first().tap();
  await expect(page.getByRole('searchbox')).toBeFocused(); // the field then shows earlier searches
  await page.getByRole('searchbox').fill('number 4711.');
  await page.keyboard.press('Enter');
  await expect(rows(page)).toHaveCount(1);
  // Needs the count of one above, as a tap fails when its locator matches several elements.
  await rows(page).tap();
  await expect(page.locator('page-addon-mod-glossary-entry')).toContainText('Word number 4711.');
});

test('somebody writes an entry without a connection, changes it, and the site gets it once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');
  await openGlossary(page, 'With authors, comments & ratings');
  await expect(rows(page)).toHaveCount(3);
  await page.getByRole('button', { name: 'Add an entry' }).tap();
  await page.getByRole('textbox', { name: 'Concept' }).fill('Ferry');
  await page.locator('core-rich-text-editor:visible [contenteditable=true]').last().fill('A bridge that moves.');
  await waitForStoredApp(page);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Save' }).tap();
  await expect(rows(page).first()).toContainText('Not sent yet');

  await rows(page).first().tap();
  await page.getByRole('button', { name: 'Edit this entry' }).tap();
  await page.getByRole('textbox', { name: 'Concept' }).fill('Ferryboat');
  await page.getByRole('button', { name: 'Save' }).tap();
  await expect(page.locator('page-addon-mod-glossary-entry')).toContainText('Ferryboat');
  await page.locator('ion-back-button:visible').last().tap();
  await expect(rows(page).first()).toContainText('Ferryboat');

  await context.setOffline(false);
  // Leaves the glossary and opens it again now that the connection is back. The entry must then
  // stand there without the note.
  await page.locator('ion-back-button:visible').last().tap();
  await page.getByText('With authors, comments & ratings', { exact: true }).last().tap();
  await expect(rows(page).filter({ hasText: 'Ferryboat' })).toBeVisible();
  await expect(rows(page).filter({ hasText: 'Not sent yet' })).toHaveCount(0);
  const sent = server.site.received
    .filter(({ name }) => name === 'mod_glossary_add_entry')
    .map(({ params }) => params['concept']);
  // A request for “Ferry”, or a second one for “Ferryboat”, would make this list differ.
  expect(sent).toEqual(['Ferryboat']);
});

test('who swipes back from a form on an iPhone, and then stays, has it again', async ({ page, context, server }) => {
  await logIn(page, server, 'aino');
  // Waits until the log-in is through, as the next line loads the app anew.
  await expect(page.getByRole('tab', { name: 'My courses' })).toBeVisible();
  await page.goto(`${server.url}/?device=ios`);
  await openGlossary(page, 'With authors, comments & ratings');
  await page.getByRole('button', { name: 'Add an entry' }).tap();
  const field = page.getByRole('textbox', { name: 'Concept' });
  await field.fill('Ferry');

  // Uses the browser's own protocol, which only Chromium offers, as `tap` cannot draw a finger
  // across the screen.
  const browser = await context.newCDPSession(page);
  const touch = async (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]): Promise<void> => {
    // Each place becomes one finger at a height of 400. Without places the list is empty, as
    // `touchEnd` requires.
    await browser.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((x) => ({ x, y: 400 })) });
  };
  const answer = page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' });
  // tries again, as the page only follows the finger when it has come to rest
  await expect(async () => {
    await touch('touchStart', 5);
    // From the left edge at 5, the finger goes through 20, 40 and so on to 380, in 19 moves.
    for (let x = 20; x < 400; x += 20) await touch('touchMove', x);
    await touch('touchEnd');
    await answer.tap({ timeout: 5000 });
  }).toPass();
  await expect(field).toBeVisible();
  await expect(field).toHaveValue('Ferry');
});

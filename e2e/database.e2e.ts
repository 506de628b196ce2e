/*
 * Takes a database entry through its life without a connection: a refused save, a save on the
 * device, a change to the unsent entry, and the sending once the connection is back. The small
 * helpers find fields and buttons by their exact names. At the end, the calls that the site got
 * show whether both saves became one entry.
 */
import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

const formField = (page: Page, name: string) =>
  page.locator('page-addon-mod-data-edit').getByRole('textbox', { name, exact: true });
/**
 * Ionic keeps earlier pages in the document and hides them, so a button of the same name could be
 * found there. The last match belongs to the page on top.
 */
const button = (page: Page, name: string) =>
  page.locator('.ion-page:not(.ion-page-hidden)').getByRole('button', { name, exact: true }).last();

async function openDatabase(page: Page, name: string): Promise<void> {
  await openPractice(page, 'Databases');
  await page.getByText(name, { exact: true }).last().tap();
}

test('somebody adds an entry without a connection, changes it, and the site gets it once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');
  await openDatabase(page, 'Recipes & tricks for the class');
  const list = page.locator('addon-mod-data-index');
  await expect(list).toContainText('Pancakes');

  await button(page, 'Add an entry').tap();
  await formField(page, 'Dish').fill('Soup of the day');
  await button(page, 'Save').tap();
  // The form stays open after this refusal and keeps the dish, so only the missing text is filled
  // in below.
  await expect(page.locator('page-addon-mod-data-edit')).toContainText('You must supply a value here.');

  await waitForStoredApp(page);
  await context.setOffline(true);
  await page.locator('core-rich-text-editor [contenteditable=true]').fill('Ask the cook.');
  await button(page, 'Save').tap();
  await expect(list).toContainText('Soup of the day');
  await expect(list).toContainText('not been sent yet');

  await list.getByRole('button', { name: 'Edit', exact: true }).first().tap();
  await formField(page, 'Dish').fill('Soup of tomorrow');
  await button(page, 'Save').tap();
  await expect(list).toContainText('Soup of tomorrow');

  await context.setOffline(false);
  await list.getByRole('button', { name: 'Show the entry', exact: true }).first().tap();
  await expect(page.locator('page-addon-mod-data-entry')).toContainText('Ask the cook.');
  await page.locator('ion-back-button:visible').last().tap();
  await page.locator('ion-back-button:visible').last().tap();
  await page.getByText('Recipes & tricks for the class', { exact: true }).last().tap();
  await expect(list).toContainText('Soup of tomorrow');
  await expect(list).not.toContainText('not been sent yet');
  // The text typed into the editor singles out this entry among the calls. They are read once,
  // without polling, so this has to come after the wait for the notice about unsent entries to go.
  const accepted = server.site.received.filter(
    ({ name, params }) => name === 'mod_data_add_entry' && JSON.stringify(params).includes('cook'),
  );
  // One expected item means exactly one call, and it must already have the changed dish.
  expect(accepted.map(({ params }) => JSON.stringify(params))).toEqual([expect.stringContaining('Soup of tomorrow')]);
});

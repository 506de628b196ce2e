/*
 * Takes a learner's first steps: connecting to the demo site, logging in, closing the
 * introductions, looking at a tab and logging out. A second test starts the app in a browser that
 * lacks a function. In the long test, steps rely on the page that earlier ones have left open.
 */
import { expect, test } from './test';

test('somebody logs in, looks around and logs out', async ({ page, server }) => {
  await page.goto(server.url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('student');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();

  await expect(page.getByRole('heading', { name: 'Kestro Demo' })).toBeVisible();
  // Both dialogs have a button of the same name, so each is found by its own text first.
  for (const tour of ['Your account is here', 'More on the side']) {
    await page.getByRole('dialog').filter({ hasText: tour }).getByRole('button', { name: 'Got it' }).tap();
  }

  await page.getByRole('tab', { name: 'More' }).tap();
  await expect(page.getByRole('button', { name: 'App settings' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Kestro Demo' })).toBeHidden();

  await page.getByRole('button', { name: 'User account' }).tap();
  await expect(page.getByText('Ada Marsh')).toBeVisible();
  await page.getByRole('button', { name: 'Log out' }).tap();
  await expect(page).toHaveURL(/\/login\/sites$/);
  await expect(page.getByText('Ada Marsh')).toBeVisible(); // after logging out, the account is still in the list
});

test('an old browser learns that it is too old', async ({ page, server }) => {
  // Runs before the page's own scripts, so it has to be registered before `goto`.
  await page.addInitScript('delete AbortSignal.any');
  await page.goto(server.url);
  await expect(page.getByRole('heading', { name: 'This browser is too old' })).toBeVisible();
});

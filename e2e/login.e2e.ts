/*
 * Logs in through the form of the app, again after a session has expired, and through a page of
 * the site in a frame. `connect` brings a fresh app to the demo site. `logIn` fills in the form
 * without waiting for a result, so it serves a wrong password as well as a right one, and the
 * caller checks what follows. The last two tests change the demo site's state to bring about their
 * cases.
 */
import type { Page } from '@playwright/test';
import { skipTours } from './steps';
import { expect, test } from './test';

/** Opens the app for the first time, and goes to the login page of the demo site. */
async function connect(page: Page, app: string, address: string): Promise<void> {
  await page.goto(app);
  await page.getByRole('button', { name: 'I’m a learner' }).click();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(address);
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByRole('heading', { name: 'Kestro Demo' })).toBeVisible();
}

async function logIn(page: Page, username: string, password: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Username' }).fill(username);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.keyboard.press('Enter');
}

test('a first log-in begins with the address of the site', async ({ page, server }) => {
  await connect(page, server.url, server.site.url.replace('http://', ''));
  await logIn(page, 'student', 'wrong');
  await expect(page.getByRole('alertdialog')).toContainText('Invalid login');
  await page.getByRole('button', { name: 'OK' }).click();

  await logIn(page, 'student', 'quince');
  await page.waitForURL('**/main/**');
  await page.reload();
  await page.waitForURL('**/main/**'); // the user is still logged in
});

test('who has to log in again comes back to where the session ended', async ({ page, server }) => {
  await connect(page, server.url, server.site.url);
  await logIn(page, 'teacher', 'quince');
  await page.waitForURL('**/main/**');
  await page.goto(`${server.url}/main/more`);
  await expect(page.getByRole('heading', { name: 'More' })).toBeVisible();

  // Changes only the site. The app in the browser isn't told, and has to notice after the reload.
  server.site.accounts.expireTokens();
  await page.reload();
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  await expect(page.getByText('Tomás Ribeiro')).toBeVisible();
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
  await page.waitForURL('**/main/more');
  await expect(page.getByRole('heading', { name: 'More' })).toBeVisible();
});

test('a page for logging in that opens over the app has forgotten who was there before', async ({ page, server }) => {
  // Set before `connect`, so that the app meets this way of logging in from its first look at the
  // site.
  server.site.loginType = 3;
  await connect(page, server.url, server.site.url);
  // Looks for the frame at each use, so it serves the first log-in and also the one after the
  // account is added again.
  const site = page.frameLocator('iframe');
  await page.getByRole('button', { name: 'Log in' }).click();
  await site.getByRole('textbox', { name: 'Username' }).fill('teacher');
  await site.getByRole('textbox', { name: 'Password' }).fill('quince');
  await site.getByRole('button', { name: 'Log in' }).click();
  await page.waitForURL('**/main/**');

  await skipTours(page);
  await page.getByRole('button', { name: 'User account' }).click();
  await page.getByText('Log out', { exact: true }).click();
  await page.getByRole('button', { name: 'Add account' }).click();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Log in' }).click();
  // If the session of the first log-in had been kept, the site would have no need to ask for a
  // password here.
  await expect(site.getByRole('textbox', { name: 'Password' })).toBeVisible();
});

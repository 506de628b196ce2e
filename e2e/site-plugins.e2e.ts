/*
 * Plays through what plugins of a site add to the app, in a browser against a demo site that gets
 * them from `installPlugins` before the login. The first test is one long visit to an activity: it
 * is solved, downloaded, and opened again without a connection, so each part builds on the state
 * that the part before has left. The second looks at a course and then logs out, to see that no
 * styles of the plugins stay in the document.
 */
import { installPlugins } from '../demo-site/data/siteplugins';
import { logIn } from './steps';
import { expect, test } from './test';

test('a site brings an activity of its own, which also opens on the train', async ({ page, context, server }) => {
  installPlugins(server.site);
  const errors: string[] = [];
  // Only collects what the scripts of the page throw. The comparison with an empty list at the
  // very end makes the test fail, and shows the messages.
  page.on('pageerror', (error) => errors.push(error.message));
  const shown = (text: string) => page.getByText(text, { exact: true }).last();
  await logIn(page, server, 'student');

  // an entry in the menu, whose script uses services of the app
  await page.getByRole('tab', { name: 'More' }).tap();
  await shown('Escape rooms').tap();
  await shown('Who counts the turns?').tap();
  await expect(shown('Locked.')).toBeVisible();

  // a form whose template calls a web service function
  const code = page.getByRole('textbox', { name: 'Code' });
  const tryCode = page.getByRole('button', { name: 'Try the code' });
  await code.fill('111');
  await tryCode.tap();
  await expect(shown('Nothing moves.')).toBeVisible();
  await shown('The stairs').tap(); // opens another page of the plugin
  await expect(page.getByText('Somebody has counted them on the wall')).toBeVisible();
  await page.goBack();
  // The locators from above still work after the visit to the other page, as Playwright searches
  // for the element again at each use.
  await code.fill('312');
  await tryCode.tap();
  await expect(shown('You are out!')).toBeVisible();

  await page.getByRole('button', { name: 'Info' }).last().tap();
  await page.locator('ion-modal').getByRole('button', { name: 'Download', exact: true }).tap();
  await page.getByRole('button', { name: 'OK' }).tap();
  await expect(page.getByText(/Last downloaded/)).toBeVisible();
  await page.locator('ion-modal').getByRole('button', { name: 'Close' }).last().tap();
  await page.goBack();

  server.site.offline = true;
  await context.setOffline(true);
  // The browser has no network from here on, so the result seen next must come from the device.
  await shown('Who counts the turns?').tap();
  await expect(shown('You are out!')).toBeVisible();

  // without a connection, what the user writes is stored and sent later
  await page.getByRole('textbox', { name: 'Your line' }).last().fill('Up, not down');
  await page.getByRole('button', { name: 'Write', exact: true }).last().tap();
  await expect(page.getByText('Up, not down (Not sent yet)').last()).toBeVisible();
  server.site.offline = false;
  await context.setOffline(false);
  // No tap starts the sending. The line has to appear under its author's name by itself, within
  // the time limit of this check.
  await expect(shown('Ada: Up, not down')).toBeVisible();
  expect(errors).toEqual([]);
});

test('a course looks as its format says, and the plugins go with the account', async ({ page, server }) => {
  installPlugins(server.site);
  await logIn(page, server, 'student');
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.locator('page-core-courses-my').getByRole('button', { name: 'A night in the lighthouse' }).tap();
  const trail = page.locator('.escaperoom-trail');
  await expect(trail.getByRole('heading', { name: 'The lamp room' })).toBeVisible();
  await expect(trail).toHaveCSS('list-style-type', 'none'); // checks that the style sheet of the plugin is used
  await page.getByRole('tab', { name: 'Who got out' }).tap();
  await expect(page.getByText('Nobody has got out yet.')).toBeVisible();

  await page.getByRole('button', { name: 'Back' }).first().tap();
  await page.getByRole('tab', { name: 'More' }).tap();
  await page.locator('page-core-mainmenu-more').getByRole('button', { name: 'User account' }).tap();
  // Listens before the tap, as the event could otherwise be over before anybody waits for it.
  // Without this wait, the styles might be counted in the old document.
  const reloaded = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Log out' }).tap();
  await reloaded;
  await expect(page.locator('style[id^="siteplugin-"]')).toHaveCount(0);
});

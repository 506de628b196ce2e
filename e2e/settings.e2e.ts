/*
 * Covers files and storage: an upload, freeing the device while something is still unsent, and
 * files that come from another app. The first test marks an activity as done offline, deletes the
 * data of the site from the device, and then checks that the mark still reaches the site. The
 * second puts files where the app looks for shared ones and starts the app again, once with one
 * account and once with two.
 */
import { logIn, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

test('somebody stores a file on the site, and frees the device without losing what was done offline', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  // Ionic keeps earlier pages in the document, so a name can occur several times. The last visible
  // button is the one on top.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).last();
  const back = page.locator('ion-back-button:visible').last();
  const userMenu = page.locator('core-user-menu-button:visible').first();
  await logIn(page, server, 'student');

  await userMenu.tap();
  await page.getByText('Files', { exact: true }).last().tap();
  await expect(page.getByText('of 100 MB used')).toBeVisible();
  // Starts to wait before the taps, as an event that comes earlier would be missed. The promise is
  // awaited only once the chooser has been asked for.
  const chooser = page.waitForEvent('filechooser');
  await button('Upload a file').tap();
  await button('File').tap();
  // The file is made in memory, so the test needs none on the disk.
  await (await chooser).setFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Two arches') });
  await expect(page.locator('core-file').filter({ hasText: 'plan.txt' })).toBeVisible();
  await back.tap();

  await page.getByRole('tab', { name: 'My courses' }).tap();
  // the dashboard shows the same courses, so the test must not tap one there
  await expect(page.getByRole('tab', { name: 'Dashboard' })).toBeHidden();
  await button('Bridges and how they stand').tap();
  await expect(page.getByText('Five arches worth a journey').last()).toBeVisible();
  // The course is open and the app is stored before the line is cut. The steps that follow use
  // both.
  await waitForStoredApp(page);
  await context.setOffline(true);
  await expect(page.getByText('You are offline')).toBeVisible();
  // this message moves the page, so the next tap has to wait
  await waitForRest(page);
  await button('Mark Five arches worth a journey as done').tap();
  await expect(page.getByRole('button', { name: 'Five arches worth a journey is marked as done' })).toBeVisible();

  await back.tap();
  await userMenu.tap();
  await page.getByText('Preferences', { exact: true }).last().tap();
  await page.getByText('Manage downloads').tap();
  await button('Delete this site’s data from this device').tap();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap();
  // The button goes away once the data are deleted, so the test goes on only after that.
  await expect(button('Delete this site’s data from this device')).toBeHidden();

  const sent = () =>
    server.site.received.filter(({ name }) => name === 'core_completion_update_activity_completion_status_manually');
  // Proves that the mark has not been sent yet. If it arrives later, it must have outlived the
  // deletion.
  expect(sent()).toEqual([]);
  await context.setOffline(false);
  await back.tap();
  await button('Synchronise now').tap();
  // Exactly one call, with the value as text. A mark that was lost or sent twice would fail here.
  await expect.poll(() => sent().map(({ params }) => params['completed'])).toEqual(['true']);
});

test('a file from another app goes to the account that somebody chooses, and from there into an upload', async ({
  page,
  server,
}) => {
  // the app is started again for each file
  test.slow();
  const button = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).last();
  const userMenu = page.locator('core-user-menu-button:visible').first();
  const success = page.getByRole('alertdialog', { name: 'Success' });
  // Writes the file into the private storage of the browser and loads the app anew, which makes it
  // look for shared files. The page has to show the app already, as this storage belongs to its
  // address.
  const share = async (name: string): Promise<void> => {
    // does what the system does when another app shares a file
    await page.evaluate(async (file) => {
      let folder = await navigator.storage.getDirectory();
      // Goes down one folder at a time, from the root to "files" and on to "Inbox", and creates
      // what is not there yet.
      for (const part of ['files', 'Inbox']) folder = await folder.getDirectoryHandle(part, { create: true });
      const writable = await (await folder.getFileHandle(file, { create: true })).createWritable();
      await writable.write('Two arches');
      // The text is in the file only after this. Loading the page earlier could lose it.
      await writable.close();
    }, name);
    await page.goto(`${server.url}/?device=ios`);
  };
  await logIn(page, server, 'student');
  // The login has to be finished, as `share` leaves the page at once.
  await expect(userMenu).toBeVisible();

  // With a single account there is nothing to choose, so the message of success comes straight
  // away.
  await share('plan.txt');
  await success.getByRole('button', { name: 'OK' }).tap();
  await userMenu.tap();
  await page.getByText('Files', { exact: true }).last().tap();
  await button('Upload a file').tap();
  await button('Shared files').tap();
  await page.locator('ion-modal').getByText('plan.txt').tap();
  await expect(page.locator('core-file').filter({ hasText: 'plan.txt' })).toBeVisible();

  await page.locator('ion-back-button:visible').last().tap();
  await userMenu.tap();
  await page.getByText('Switch account', { exact: true }).last().tap();
  await button('Add account').tap();
  // checks that the user can go back and choose another account
  await page.locator('page-core-login-site ion-back-button').tap();
  await button('Add account').tap();
  // The second account is on the same site, so the app has to tell the two apart by their users.
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await button('Connect').tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('teacher');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await button('Log in').tap();
  await expect(userMenu).toBeVisible();

  await share('photo.txt');
  await expect(page.getByText('Choose the account that gets this file')).toBeVisible();
  // simulates that the system has ended the app
  await page.reload();
  // The question has to come up again after the reload, so the file must still be waiting for an
  // account.
  await page.getByRole('button', { name: 'Ada Marsh' }).tap();
  await success.getByRole('button', { name: 'OK' }).tap();
  await expect(page.getByRole('tab', { name: 'Dashboard' })).toBeVisible();
});

import { logIn, waitForStoredApp } from './steps';
import { expect, test } from './test';

test('somebody stores a file on the site, and frees the device without losing what was done offline', async ({ page, context, server }) => {
  test.slow(); // the app is brought to the device some time after the start
  const button = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).last();
  const back = page.locator('ion-back-button:visible').last(), userMenu = page.locator('core-user-menu-button:visible').first();
  await logIn(page, server, 'student');

  await userMenu.tap();
  await page.getByText('Files', { exact: true }).last().tap();
  await expect(page.getByText('of 100 MB used')).toBeVisible();
  const chooser = page.waitForEvent('filechooser');
  await button('Upload a file').tap();
  await button('File').tap();
  await (await chooser).setFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Two arches') });
  await expect(page.locator('core-file').filter({ hasText: 'plan.txt' })).toBeVisible();
  await back.tap();

  await page.getByRole('tab', { name: 'My courses' }).tap();
  await expect(page.getByRole('tab', { name: 'Dashboard' })).toBeHidden(); // it shows the same courses
  await button('Bridges and how they stand').tap();
  await expect(page.getByText('Five arches worth a journey').last()).toBeVisible();
  await waitForStoredApp(page);
  await context.setOffline(true);
  await button('Mark Five arches worth a journey as done').tap();
  await expect(page.getByRole('button', { name: 'Five arches worth a journey is marked as done' })).toBeVisible();

  await back.tap();
  await userMenu.tap();
  await page.getByText('Preferences', { exact: true }).last().tap();
  await page.getByText('Manage downloads').tap();
  await button('Delete all stored data of this site').tap();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap();
  await expect(button('Delete all stored data of this site')).toBeHidden();

  const sent = () => server.site.received.filter(({ name }) => name === 'core_completion_update_activity_completion_status_manually');
  expect(sent()).toEqual([]);
  await context.setOffline(false);
  await back.tap();
  await button('Synchronise now').tap();
  await expect.poll(() => sent().map(({ params }) => params['completed'])).toEqual(['true']);
});

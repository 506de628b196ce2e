import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

/** Opens an activity in a list by its title. */
const open = (page: Page, name: string) => page.getByText(name, { exact: true }).last().tap();

test('somebody downloads what there is to read, and reads it without a line', async ({ page, context, server }) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  const back = page.locator('ion-back-button:visible').last();
  await logIn(page, server, 'aino');

  await openPractice(page, 'To read and to open');
  await page.getByRole('button', { name: 'Course downloads' }).tap();
  for (const name of ['A page with pictures & sounds', 'A folder with folders', 'A worksheet with scripts']) {
    const row = page.locator('ion-item').filter({ hasText: name });
    await row.getByRole('button', { name: 'Download' }).tap();
    await expect(row.getByRole('button', { name: 'Delete' })).toBeVisible();
  }
  // the worksheet needs a frame to open, which is a part of its download
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => /^frame-page:.*filepool/.test(key))),
  ).toHaveLength(1);
  await back.tap();

  await waitForStoredApp(page);
  await context.setOffline(true);
  await open(page, 'A page with pictures & sounds');
  const picture = page.getByRole('img', { name: 'A beam under a load' });
  await expect(picture).toBeVisible();
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth))).toBe(640);

  await back.tap();
  // checks a page that was downloaded but never opened
  await open(page, 'A worksheet with scripts');
  await expect(
    page.frameLocator('core-iframe iframe').frameLocator('iframe').getByRole('heading').first(),
  ).toBeVisible();

  await back.tap();
  await open(page, 'A folder with folders');
  const file = context.waitForEvent('page');
  await open(page, 'Arch #3 & café, 100%.txt');
  await expect((await file).getByText('The first')).toBeVisible();
});

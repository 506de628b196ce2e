import { expect, test } from './test';

test('somebody downloads what there is to read, and reads it without a line', async ({ page, context, server }) => {
  test.slow(); // the app is brought to the device some time after the start
  const back = page.locator('ion-back-button:visible').last();
  await page.goto(server.url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('aino');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (tour) => tour.tap());

  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.getByRole('button', { name: 'The practice room' }).tap();
  await page.getByRole('button', { name: 'Course index' }).tap();
  await page.getByRole('dialog').getByRole('button', { name: 'To read and to open', exact: true }).tap();
  await page.getByRole('button', { name: 'Course downloads' }).tap();
  for (const name of ['A page with pictures', 'A folder with folders']) {
    const row = page.locator('ion-item').filter({ hasText: name });
    await row.getByRole('button', { name: 'Download' }).tap();
    await expect(row.getByRole('button', { name: 'Delete' })).toBeVisible();
  }
  await back.tap();

  await expect.poll(() => page.evaluate(async () => !!await caches.match('/')), { timeout: 60_000 }).toBe(true);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'A page with pictures' }).tap();
  const picture = page.getByRole('img', { name: 'A beam under a load' });
  await expect(picture).toBeVisible();
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth))).toBe(640);

  await back.tap();
  await page.getByRole('button', { name: 'A folder with folders' }).tap();
  const file = context.waitForEvent('page');
  await page.getByRole('button', { name: 'A.txt' }).tap();
  await expect((await file).getByText('The first')).toBeVisible();
});

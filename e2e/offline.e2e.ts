import { expect, test } from './test';

test.use({ hasNewPhone: true });

test('the app starts, and opens pages that nobody has seen yet, without a line', async ({ page, context, server }) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await page.goto(server.url);
  await expect(page.getByRole('button', { name: 'I’m a learner' })).toBeVisible();
  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true);

  await context.setOffline(true);
  // There is one copy of a file, whatever the parameters. Otherwise, the pictures of a text could fill the device.
  expect(await page.evaluate(async () => (await fetch('/assets/icon/icon-192.png?1')).ok)).toBe(true);
  await page.reload();
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill('school.example');
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await expect(page.getByRole('alertdialog')).toBeVisible();
});

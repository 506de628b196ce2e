import { waitForRest } from './steps';
import { expect, test } from './test';

const MARK = 'core_completion_update_activity_completion_status_manually';

test('somebody marks an activity as done, and finds it so without a line', async ({ page, context, server }) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await page.goto(server.url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('student');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();
  for (const tour of ['Your account is here', 'More on the side']) {
    await page.getByRole('dialog').filter({ hasText: tour }).getByRole('button', { name: 'Got it' }).tap();
  }

  await page.getByRole('tab', { name: 'My courses' }).tap();
  // the dashboard shows the same courses, so the test must not tap one there
  await expect(page.getByRole('tab', { name: 'Dashboard' })).toBeHidden();
  await page.getByRole('button', { name: 'Bridges and how they stand' }).tap();
  await page
    .getByRole('dialog')
    .filter({ hasText: 'Find your way around' })
    .getByRole('button', { name: 'Got it' })
    .tap();

  await waitForRest(page);
  await page.getByRole('button', { name: 'Mark Five arches worth a journey as done' }).tap();
  const done = page.getByRole('button', { name: 'Five arches worth a journey is marked as done' });
  await expect(done).toBeVisible();
  // the dialog goes once the device knows the new state; before that, a reload can be faster than its disk
  await expect.poll(() => server.site.received.map(({ name }) => name)).toContain(MARK);
  await expect(page.locator('ion-loading')).toHaveCount(0);

  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true);
  await context.setOffline(true);
  await page.reload();
  await expect(page.getByText('You are offline')).toBeVisible();
  await expect(done).toBeVisible();
});

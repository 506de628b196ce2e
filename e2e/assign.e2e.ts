import { devices, type Page } from '@playwright/test';
import { logIn, openPractice, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

const NAME = 'Write & draw';

async function open(page: Page): Promise<void> {
  await openPractice(page, 'Assignments');
  await page.getByText(NAME, { exact: true }).last().tap();
}

test('a student hands in without a connection, the site gets it once, and the grade of the teacher arrives', async ({
  page,
  context,
  browser,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const index = page.locator('addon-mod-assign-index');
  await logIn(page, server, 'aino');
  await open(page);
  await button('Add submission').tap();
  await page.locator('core-rich-text-editor [contenteditable=true]').fill('An arch never sleeps.');
  await waitForStoredApp(page);
  await context.setOffline(true);

  const choosing = page.waitForEvent('filechooser');
  await button('Add file').tap();
  await button('File').tap();
  await (await choosing).setFiles({ name: 'arch.txt', mimeType: 'text/plain', buffer: Buffer.from('An arch') });
  await button('Save').tap();
  // confirms the size of the file
  await button('OK').tap();
  await expect(index.getByText('Not sent yet')).toBeVisible();
  await expect(index.getByText('arch.txt')).toBeVisible();
  await page.getByRole('checkbox').tap();
  await button('Submit assignment').tap();
  await button('OK').tap();
  await expect(index.getByText('Submit assignment')).toHaveCount(0);
  // the page is read again once the work is stored, and by then, the dialog "Sending" is there if it comes at all
  await expect(index.locator('core-loading[aria-busy=true]')).toHaveCount(0);
  // a step back would only close it
  await expect(page.locator('ion-loading')).toHaveCount(0);

  await context.setOffline(false);
  // the first step shows the same page once more, and the second one doesn't open the form again
  await page.evaluate(() => history.go(-2));
  await expect(page.locator('page-core-course-contents')).toBeVisible();
  await waitForRest(page);
  await page.getByText(NAME, { exact: true }).last().tap();
  await expect(index.getByText('Submitted for grading')).toBeVisible();
  const changes = server.site.received.filter(({ name }) => /^mod_assign_(save|submit)/.test(name));
  expect(changes.map(({ name }) => name)).toEqual(['mod_assign_save_submission', 'mod_assign_submit_for_grading']);
  expect(JSON.stringify(changes[0].params)).toContain('An arch never sleeps.');

  const teacher = await (await browser.newContext(devices['Pixel 7'])).newPage();
  await logIn(teacher, server, 'teacher');
  await open(teacher);
  await teacher.locator('addon-mod-assign-index').getByText('Submitted', { exact: true }).tap();
  await teacher.getByText('Aino Virtanen').tap();
  await expect(teacher.getByText('arch.txt')).toBeVisible();
  await teacher.getByRole('tab', { name: 'Grade', exact: true }).tap();
  // on an upright tablet, the dialog for the comment is much lower than the screen
  const phone = teacher.viewportSize()!;
  await teacher.setViewportSize({ width: 820, height: 1180 });
  await teacher.locator('addon-mod-assign-feedback-comments').getByRole('button', { name: 'Edit' }).tap();
  const dialog = teacher.locator('ion-modal');
  await expect(dialog.getByRole('button', { name: 'Done' })).toBeInViewport({ ratio: 1 });
  await dialog.getByRole('button', { name: 'Close' }).tap();
  await expect(dialog).toHaveCount(0);
  await teacher.setViewportSize(phone);
  await teacher.getByRole('textbox', { name: 'Grade out of 100' }).fill('85');
  await teacher.getByRole('button', { name: 'Done' }).tap();
  await expect(
    teacher.locator('page-addon-mod-assign-submission-list').getByText('Graded', { exact: true }),
  ).toBeVisible();

  await button('Information').tap();
  await button('Refresh').tap();
  await page.getByRole('tab', { name: 'Grade', exact: true }).tap();
  await expect(index.getByText('85.00 / 100.00')).toBeVisible();
});

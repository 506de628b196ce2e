/*
 * Follows a student from a notification to a grade, and on to another participant of the course.
 * The count on the tab is compared before and after, so the test also proves that opening a
 * notification marks exactly one as read.
 */
import { logIn } from './steps';
import { expect, test } from './test';

test('a student hears of a grade, looks at it and at who else is in the course', async ({ page, server }) => {
  await logIn(page, server, 'student');

  // Only the start of the name is given, so the tab is found whatever follows it.
  const bell = page.getByRole('tab', { name: /^Notifications/ });
  await expect(bell).toContainText('36');
  await bell.tap();
  await page.getByText('Your arch is awaited').tap();
  await expect(
    page.getByText('Tomás Ribeiro has opened Draw your arch. A sketch by hand is fine.').last(),
  ).toBeVisible();
  await page.locator('ion-back-button:visible').last().tap();
  // One less than the 36 above, without a reload of the page.
  await expect(bell).toContainText('35');

  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.getByRole('button', { name: 'Bridges and how they stand' }).tap();
  await page.getByRole('tab', { name: 'Grades' }).tap();
  await page.getByRole('button', { name: 'Expand Draw your arch (78.00)' }).tap();
  await expect(page.getByText('Look at the keystone again.').last()).toBeVisible();

  await page.getByRole('tab', { name: 'Participants' }).tap();
  // Takes the field in either role, as long as it can be searched with.
  await page
    .getByRole('searchbox')
    .or(page.getByRole('textbox', { name: 'Search' }))
    .last()
    .fill('mei');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Mei Lin' }).last().tap();
  await expect(page.getByRole('button', { name: 'Message', exact: true })).toBeVisible();
});

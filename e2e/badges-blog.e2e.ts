/*
 * A student opens a badge from the user menu and then reads the site blog, while the test checks
 * what the pages show. The steps build on each other, as each page is reached from the one before.
 */
import { logIn } from './steps';
import { expect, test } from './test';

test('somebody looks at a badge, and at what people write', async ({ page, server }) => {
  await logIn(page, server, 'student');
  await page.getByRole('button', { name: 'User account' }).tap();
  await page.locator('ion-modal').getByText('Badges', { exact: true }).tap();
  const badges = page.locator('page-addon-badges-user-badges');
  await expect(badges.locator('ion-item').filter({ hasText: 'Five days in a row' })).toContainText('Expired');
  await badges.getByText('Arch builder').tap();
  const badge = page.locator('page-addon-badges-issued-badge');
  await expect(badge).toContainText('Guild of bridge builders');
  await expect(badge.getByRole('link', { name: 'Knows how forces find their way' })).toHaveAttribute(
    'href',
    'https://skills.example/forces',
  );

  // The badge lies on top of the list, so it is left first. Each page must be hidden before the
  // next tap.
  for (const left of [badge, badges]) {
    await left.locator('ion-back-button').tap();
    await expect(left).toBeHidden();
  }
  await page.getByRole('tab', { name: 'More' }).tap();
  await page.getByRole('button', { name: 'Site blog' }).tap();
  const blog = page.locator('page-addon-blog-entries');
  const subjects = blog.getByRole('heading', { level: 2 });
  await expect(subjects.first()).toContainText('Not finished yet');
  await expect(blog.getByRole('img', { name: 'An arch' })).toBeVisible();
  await blog.getByText('Only my entries').tap();
  await expect(subjects).toHaveCount(2);
  await blog.getByText('Only my entries').tap();
  // Brings the end of the list into view, so that older entries can load. 'Day 23' only has to be
  // attached, not visible.
  await subjects.last().scrollIntoViewIfNeeded();
  await expect(subjects.filter({ hasText: 'Day 23' })).toBeAttached();
});

/*
 * Goes from the search of the site to a forum post, and over a tag of that post to the people who
 * have the same tag. Each step starts from what the one before has opened, so a result that leads
 * to the wrong place fails at the next step.
 */
import { logIn } from './steps';
import { expect, test } from './test';

test('somebody looks for a post, reads it, and follows its tag to the people who care', async ({ page, server }) => {
  test.slow();
  await logIn(page, server, 'teacher');
  // `exact` keeps names apart that contain one another, such as "Search" and a longer label with
  // that word.
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await page.getByRole('tab', { name: 'More' }).tap();
  await page.getByText('Search the site', { exact: true }).tap();
  // while the keyboard opens, Ionic shows a copy of the field
  const field = page.getByRole('searchbox').first();
  await field.fill('Bridge number 23');
  await button('Search').tap();
  await button('Filter').tap();
  const filters = page.locator('core-search-global-search-filters');
  await filters.getByText('Everything').tap();
  await filters.getByText('Course content').tap();
  await button('Close').tap();
  await page.locator('core-search-global-search-result').first().tap();
  // The post is recognised by its text, which shows that the result led to the right one.
  await expect(
    page.locator('addon-mod-forum-post').filter({ hasText: 'older than the town hall' }).first(),
  ).toBeVisible();

  // Limited to the tags of a post, as the word may also stand in its text.
  await page.locator('addon-mod-forum-post core-tag-list').getByText('bridges').first().tap();
  await page.locator('page-core-tag-index').getByText('People').tap();
  await expect(page.locator('page-core-tag-index-area')).toContainText('Ada Marsh');
});

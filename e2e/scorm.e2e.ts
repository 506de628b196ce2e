/*
 * Plays learning packages inside the app and checks that what is done in them is kept, offline and
 * after the tab is closed. The content is in a frame within a frame, so `content` finds it and
 * `choose` taps in it. The first test compares the calls that the site received, while the other
 * two rely on what the app shows after a part is left.
 */
import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

/** Opens an activity in a list by its title. */
const open = (page: Page, name: string) => page.getByText(name, { exact: true }).last().tap();
/** The page of a package, which is in a frame inside the frame for stored pages. */
const content = (page: Page) => page.frameLocator('#scorm_object').frameLocator('iframe');

/**
 * Waits for the button first and for the page to come to rest second. A tap while the layout still
 * moves could miss its target.
 */
async function choose(page: Page, name: string): Promise<void> {
  const button = content(page).getByRole('button', { name });
  await button.waitFor();
  await waitForRest(page);
  await button.tap();
}

test('somebody begins a package, goes on without a line, and closes the tab in the middle', async ({
  page,
  context,
  server: { url, site },
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  const enter = (on: Page) => on.getByRole('button', { name: 'Enter', exact: true }).last().tap();
  const back = page.locator('ion-back-button:visible').last();
  // A function, as the list on the site grows and each poll has to read it anew. As text, the
  // parameters can be searched whatever their nesting.
  const sent = () =>
    site.received
      .filter(({ name }) => name === 'mod_scorm_insert_scorm_tracks')
      .map(({ params }) => JSON.stringify(params));
  await logIn(page, server, 'aino');
  await openPractice(page, 'Packages');

  await open(page, 'Three questions');
  await enter(page);
  await choose(page, 'The lower one');
  // The first answer has to be on the site before the line is cut, so that the later ones continue
  // an attempt which the site knows.
  await expect.poll(() => sent().at(-1)).toContain('question1');
  await waitForStoredApp(page);
  await context.setOffline(true);
  await choose(page, 'Lean');
  // The next question shows that the package has taken the answer to the second one. The package
  // is then left unfinished.
  await content(page).getByRole('heading', { name: 'Question 3 of 3' }).waitFor();
  await back.tap();
  await expect(page.getByText('Some of it has yet to be sent.')).toBeVisible();
  await expect(page.locator('addon-mod-scorm-items').last()).toContainText('Three questions');

  // Entering again has to lead straight to question 3. The button tapped next belongs to that
  // question, and the first two are not answered again.
  await enter(page);
  await choose(page, 'You do');
  await expect(content(page).getByText('Your score: 100')).toBeVisible();
  // Closes the tab without leaving the package, so the result has to be on the device already.
  await page.close();

  await context.setOffline(false);
  const next = await context.newPage();
  await next.goto(`${url}/main/home/mod_scorm/90/9280`);
  await expect.poll(() => sent().at(-1)).toMatch(/question3.*|.*100/);
  await expect(next.locator('addon-mod-scorm-index')).toContainText('100%');
  // Going on offline must not begin a second attempt. An empty list would pass too, but the polls
  // above have already found calls.
  expect(sent().every((params) => params.includes('"attempt":"1"'))).toBe(true);
});

test('one part opens the next', async ({ page, server }) => {
  await logIn(page, server, 'bilal');
  await openPractice(page, 'Packages');
  await open(page, 'There & back: a walk over the bridge');
  const contents = page.locator('addon-mod-scorm-items').last();
  await expect(contents.getByText('The far bank')).toBeVisible();
  await page.getByRole('button', { name: 'Enter', exact: true }).last().tap();

  for (const name of ['The near bank', 'The bridge', 'The far bank']) {
    await expect(content(page).getByRole('heading', { name })).toBeVisible();
    await choose(page, 'I have seen it');
    // Waits until the package has noted the visit, as the next part depends on it.
    await expect(content(page).getByText('You have been here.')).toBeVisible();
    // The last part has no next one to open.
    if (name === 'The far bank') break;
    await page.getByRole('button', { name: 'Table of contents' }).tap();
    // Picks the part that follows: "The bridge" after "The near bank", and "The far bank" after
    // "The bridge".
    const entry = page
      .locator('ion-modal ion-item')
      .filter({ hasText: name === 'The bridge' ? 'The far bank' : 'The bridge' });
    await entry.tap();
  }
});

test('packages of widespread tools keep what is done in them', async ({ page, server }) => {
  // Earlier pages stay in the document, so only the visible list is of use.
  const parts = page.locator('addon-mod-scorm-items:visible').last();
  const back = page.locator('ion-back-button:visible').last();
  // Leaves the package open after one tap. The caller goes back, which is the moment when the
  // results have to be kept.
  const play = async (name: string, button: string): Promise<void> => {
    await open(page, name);
    await page.getByRole('button', { name: 'Enter', exact: true }).last().tap();
    await choose(page, button);
  };
  await logIn(page, server, 'aino');
  await openPractice(page, 'Packages');

  await play('Never says goodbye', 'One more');
  await back.tap();
  // The package is left right after a single tap, and its score still has to be there.
  await expect(parts).toContainText('Score: 25');
  await back.tap();

  await play('In a window of its own', 'I have seen it');
  await back.tap();
  // the part has no title, so the app shows that of the activity
  await expect(parts.getByText('In a window of its own')).toBeVisible();
  await expect(parts.getByLabel('Completed')).toBeVisible();
  await back.tap();

  await play('Eighty points to pass', 'The lower one');
  await back.tap();
  // One answer is not enough to finish, so the part can be entered again and goes on after that
  // answer.
  await expect(parts.getByLabel('Suspended')).toBeVisible();
  await page.getByRole('button', { name: 'Enter', exact: true }).last().tap();
  // One after the other, as each tap brings up the button for the next.
  for (const answer of ['Lean', 'You do', 'Finish']) await choose(page, answer);
  await back.tap();
  await expect(parts.getByLabel('Passed')).toBeVisible();
});

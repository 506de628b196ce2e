/*
 * Plays a lesson without a connection up to its grade, and reviews the attempt once the site has
 * it. `button` looks only inside the player, `answer` chooses, submits and goes on, and `type`
 * fills in a text before it hands over to `answer`. An answer can lead to another page, so the
 * calls have to follow the path through the lesson and cannot be rearranged.
 */
import type { Page } from '@playwright/test';
import { findLesson } from '../demo-site/lessons/lessons';
import { finishedRetakes } from '../demo-site/lessons/retakes';
import { logIn, openPractice, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

const button = (page: Page, name: string) =>
  page.locator('page-addon-mod-lesson-player').getByRole('button', { name, exact: true });

async function answer(page: Page, ...choices: string[]): Promise<void> {
  // Without choices, the loop does nothing, and what is already filled in gets submitted. With
  // “The main cable” and “The hangers”, both are tapped before one submit.
  for (const name of choices) await page.getByRole('radio', { name }).or(page.getByRole('checkbox', { name })).tap();
  await button(page, 'Submit').tap();
  await button(page, 'Continue').tap();
}

async function type(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Your answer' }).fill(text);
  await answer(page);
}

test('somebody crosses the river in a tunnel, and the site grades it as the device did', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'bilal');
  await openPractice(page, 'Lessons');
  await page.getByText('Over the river', { exact: true }).last().tap();
  await page.getByRole('button', { name: 'Start', exact: true }).tap(); // also downloads the lesson
  await button(page, 'Let us see').tap();
  await waitForStoredApp(page);
  await context.setOffline(true);

  await answer(page, 'True');
  // screen readers go on with the new page
  await expect(page.locator('page-addon-mod-lesson-player .core-loading-content:focus')).toBeVisible();
  await button(page, 'Understood').tap();
  // a wrong answer, which leads back to an earlier page
  await type(page, 'cherry');
  await button(page, 'Understood').tap();
  await type(page, 'keystone');
  await answer(page, 'A suspension bridge');
  await answer(page, 'The main cable', 'The hangers');
  await type(page, '20');
  // `entries` pairs each text with its position, so the first select, at index 0, gets “carries
  // the cars”.
  for (const [index, match] of ['carries the cars', 'stands in the water', 'pulls'].entries()) {
    const select = page.locator('page-addon-mod-lesson-player ion-select').nth(index);
    await select.tap();
    await waitForRest(page);
    await page.locator('ion-action-sheet').getByText(match, { exact: true }).tap();
    // A sheet that is still closing could take the next tap, or be found in place of the new one.
    await expect(page.locator('ion-action-sheet')).toHaveCount(0);
    await expect(select).toContainText(match);
  }
  await answer(page);
  await page.locator('page-addon-mod-lesson-player [contenteditable=true]').fill('Its sides would have to grow.');
  await answer(page);
  await button(page, 'Over the river').tap();
  await answer(page, 'True');
  await button(page, 'Have a rest').tap();
  await expect(page.getByText('You have finished offline.')).toBeVisible();
  // There is still no connection here, so the grade has been worked out on the device.
  await expect(page.getByText('Your current grade is 77.8 out of 100')).toBeVisible();

  await context.setOffline(false);
  await page.locator('ion-back-button:visible').last().tap();
  const lesson = findLesson(server.site, ({ name }) => name === 'Over the river');
  // Asks repeatedly, as the attempt may arrive some time after the connection is back.
  await expect.poll(() => finishedRetakes(server.site, lesson, server.site.user('bilal')).length).toBe(1);
  await page.getByRole('button', { name: 'Review', exact: true }).tap();
  await button(page, 'Let us see').tap();
  await expect(page.getByRole('radio', { name: 'True' })).toBeChecked();
});

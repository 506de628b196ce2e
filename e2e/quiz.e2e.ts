/*
 * Takes a quiz through the loss of the connection and of the page, and checks that the site gets
 * the answers in one call. The first page downloads the quiz and collects two answers, one of them
 * offline. A second page of the same browser context finds them on the device, finishes the
 * attempt offline and hands it over once the line is back. The order matters: the app and the quiz
 * have to be stored before the line is cut.
 */
import type { Page } from '@playwright/test';
import { logIn, openPractice, skipTours, waitForStoredApp } from './steps';
import { expect, test } from './test';

const answerTo = (page: Page, question: number) =>
  page.locator(`#addon-mod_quiz-question-${question}`).getByRole('textbox');

/**
 * Also runs offline in the second page, where the list and the quiz have to come from the device.
 */
async function openQuiz(page: Page): Promise<void> {
  await openPractice(page, 'Quizzes');
  await page.getByText('For the train & the bus', { exact: true }).last().tap();
}

test('somebody takes a quiz in a tunnel, loses the app on the way, and the site gets each answer once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');

  await openQuiz(page);
  await page.getByRole('button', { name: 'Attempt quiz' }).tap(); // also downloads the quiz
  await answerTo(page, 1).fill('bottom');
  // Without the stored files, the second page could not even load the app.
  await waitForStoredApp(page);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Next', exact: true }).tap();
  await answerTo(page, 4).fill('keystone');
  // Going back offline shows that the first answer was kept when its page was left.
  await page.getByRole('button', { name: 'Previous', exact: true }).tap();
  await expect(answerTo(page, 1)).toHaveValue('bottom');
  // Ends the page but not the context. The stored data belong to the context, so the next page
  // still has them.
  await page.close();

  const again = await context.newPage();
  await skipTours(again);
  // the first page may need data that were not downloaded, and show a message about that
  const noConnection = again.getByRole('alertdialog').filter({ hasText: 'There was a problem connecting' });
  // Playwright runs this whenever the message is in the way of a step. It has to be set before the
  // app opens, as the message may come at any time after.
  await again.addLocatorHandler(noConnection, (alert) => alert.getByRole('button', { name: 'OK' }).tap());
  await again.goto(server.url);
  await openQuiz(again);
  await again.getByRole('button', { name: 'Continue your attempt' }).tap();
  await expect(answerTo(again, 1)).toHaveValue('bottom');
  await again.getByRole('button', { name: 'Next', exact: true }).tap();
  await expect(answerTo(again, 4)).toHaveValue('keystone');
  await again.getByRole('button', { name: 'Submit', exact: true }).tap();
  await again.getByRole('button', { name: 'Submit all and finish' }).tap();
  await again.getByRole('alertdialog').getByRole('button', { name: 'OK' }).tap();
  await expect(again.getByText('Finished, but not synchronised yet')).toBeVisible();

  await context.setOffline(false);
  // Leaving the quiz and opening it again with a line lets the app send the attempt. The grade
  // proves that the site has counted it.
  await again.locator('ion-back-button:visible').last().tap();
  await again.getByText('For the train & the bus', { exact: true }).last().tap();
  await expect(again.getByText('Highest grade: 4 / 10.')).toBeVisible();
  const sent = server.site.received
    .filter(({ name }) => name === 'mod_quiz_process_attempt')
    .map(({ params }) => JSON.stringify(params));
  // A list with one entry: a second call would fail the test, as would a call that lacks one of
  // the two answers.
  expect(sent).toEqual([expect.stringMatching(/bottom.*keystone/)]);
});

import type { Page } from '@playwright/test';
import { expect, test } from './test';

const answerTo = (page: Page, question: number) => page.locator(`#addon-mod_quiz-question-${question}`).getByRole('textbox');

async function openQuiz(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.getByRole('button', { name: 'The practice room' }).tap();
  await page.getByRole('button', { name: 'Course index' }).tap(); // the course is long
  await page.getByRole('dialog').getByRole('button', { name: 'Quizzes', exact: true }).tap();
  await page.getByText('For the train', { exact: true }).last().tap();
}

test('somebody takes a quiz in a tunnel, loses the app on the way, and the site gets each answer once', async ({ page, context, server }) => {
  test.slow(); // the app is brought to the device some time after the start
  await page.goto(server.url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(server.site.url);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill('aino');
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (tour) => tour.tap());

  await openQuiz(page);
  await page.getByRole('button', { name: 'Attempt quiz' }).tap(); // which downloads it
  await answerTo(page, 1).fill('bottom');
  await expect.poll(() => page.evaluate(async () => !!await caches.match('/')), { timeout: 60_000 }).toBe(true);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Next' }).tap();
  await answerTo(page, 4).fill('keystone');
  await page.getByRole('button', { name: 'Previous' }).tap();
  await expect(answerTo(page, 1)).toHaveValue('bottom');
  await page.close();

  const again = await context.newPage();
  await again.addLocatorHandler(again.getByRole('button', { name: 'Got it' }), (tour) => tour.tap());
  await again.goto(server.url);
  await openQuiz(again);
  await again.getByRole('button', { name: 'Continue your attempt' }).tap();
  await expect(answerTo(again, 1)).toHaveValue('bottom');
  await again.getByRole('button', { name: 'Next' }).tap();
  await expect(answerTo(again, 4)).toHaveValue('keystone');
  await again.getByRole('button', { name: 'Submit', exact: true }).tap();
  await again.getByRole('button', { name: 'Submit all and finish' }).tap();
  await again.getByRole('alertdialog').getByRole('button', { name: 'OK' }).tap();
  await expect(again.getByText('Finished, but not synchronised yet')).toBeVisible();

  await context.setOffline(false);
  await again.locator('ion-back-button:visible').last().tap();
  await again.getByText('For the train', { exact: true }).last().tap();
  await expect(again.getByText('4 out of 10 (40%)').or(again.getByText('Submitted', { exact: false })).first()).toBeVisible();
  const sent = server.site.received.filter(({ name }) => name === 'mod_quiz_process_attempt').map(({ params }) => JSON.stringify(params));
  expect(sent).toEqual([expect.stringMatching(/bottom.*keystone/)]);
});

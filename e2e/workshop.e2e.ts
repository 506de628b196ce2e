/*
 * Takes a workshop through the hands of a student and of a teacher. In the first test, a
 * submission and an assessment are saved offline in two activities, and the site must have
 * received each of them once after the connection is back. In the second, a teacher grades and
 * closes the workshop, and a student with a separate login then reads the result. The locators
 * defined at the start of each test are searched anew at each use, so they stay valid while pages
 * open and close.
 */
import { devices, type Page } from '@playwright/test';
import { logIn, openPractice, waitForStoredApp } from './steps';
import { expect, test } from './test';

async function open(page: Page, name: string): Promise<void> {
  await openPractice(page, 'Workshops');
  await page.getByText(name, { exact: true }).last().tap();
}

test('a student hands in and assesses without a connection, and the site gets both once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  // Without `exact`, a name also matches as a part of a longer one, regardless of case: "File"
  // would find "Add file" too.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const index = page.locator('addon-mod-workshop-index').last();
  const editor = page.locator('page-addon-mod-workshop-edit-submission');
  const form = page.locator('page-addon-mod-workshop-submission-page');
  await logIn(page, server, 'aino');
  await open(page, 'A bridge in < 10 words');
  await button('Add submission').tap();
  await editor.getByRole('textbox', { name: /^Title/ }).fill('Ten words');
  await editor.locator('[contenteditable=true]').fill('An arch of stone that never sleeps, and never falls.');
  await waitForStoredApp(page);
  await context.setOffline(true);

  // Listens before the two taps, as the chooser opens during them and the event would be missed
  // afterwards. The file is made from memory, so nothing has to lie on the disk.
  const choosing = page.waitForEvent('filechooser');
  await button('Add file').tap();
  await button('File').tap();
  await (await choosing).setFiles({ name: 'arch.txt', mimeType: 'text/plain', buffer: Buffer.from('An arch') });
  await button('Save').tap();
  await expect(index.getByText('Not sent yet')).toBeVisible();
  await expect(index.getByText('arch.txt')).toBeVisible();
  await context.setOffline(false);
  await button('Back').tap();

  await page.getByText('Judged with a rubric', { exact: true }).last().tap();
  await index.getByText('Not assessed yet').first().tap();
  // Saves too early on purpose: one choice is still missing, so the app asks for it. The next tap
  // only adds that one, which shows that the first choice has been kept.
  await form.getByText('Shows where they go').tap();
  await button('Save').tap();
  await expect(form.getByText('Please choose one of the levels.')).toBeVisible();
  await button('OK').tap();
  await form.getByText('Clear, and a pleasure').tap();
  // The form was opened with a connection, and only the saving happens without one.
  await context.setOffline(true);
  await button('Save').tap();
  await expect(index.getByText('Assessed', { exact: true })).toBeVisible();
  await context.setOffline(false);
  await button('Back').tap();

  for (const name of ['Judged with a rubric', 'A bridge in < 10 words']) {
    await page.getByText(name, { exact: true }).last().tap();
    // Waits for a mark that the loaded activity shows, whichever of the two it is. The next check
    // also passes when nothing is there at all, so a page that is still empty would satisfy it.
    await expect(
      index.getByRole('img', { name: 'To do:' }).or(index.getByRole('img', { name: 'Done:' })),
    ).toBeVisible();
    await expect(index.getByText('Not sent yet')).toBeHidden();
    await button('Back').tap();
  }
  // Catches every function of the workshop that adds or updates something, so sending anything
  // twice makes the list longer. The names are sorted, as it doesn't matter which of the two
  // arrives first.
  const sent = server.site.received.filter(({ name }) => /^mod_workshop_(add|update)/.test(name));
  expect(sent.map(({ name }) => name).sort()).toEqual([
    'mod_workshop_add_submission',
    'mod_workshop_update_assessment',
  ]);
});

test('a teacher evaluates, switches the phase, and the student reads what came of it', async ({
  page,
  browser,
  server,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const index = page.locator('addon-mod-workshop-index').last();
  const form = page.locator('page-addon-mod-workshop-submission-page');
  const NAME = 'The teacher looks at it all';
  await logIn(page, server, 'teacher');
  await open(page, NAME);
  await index.getByText('Aino Virtanen').tap();
  await form.getByText('Benoît Girard').tap(); // Aino has assessed his work
  await expect(page.locator('page-addon-mod-workshop-assessment').getByText('Aino Virtanen')).toBeVisible();
  await button('Back').tap();
  await form.locator('ion-select').tap();
  await page.locator('ion-action-sheet').getByText('77 / 80').tap();
  await form.locator('[contenteditable=true]').fill('I can hear it.');
  await button('Save').tap();
  await expect(index.getByText('Grade for the submission (of 80): 77')).toBeVisible();

  await index.getByRole('button', { name: 'Evaluation of the grades' }).tap();
  await page.locator('ion-modal').getByText('Close the workshop').tap();
  // The phase is switched on a page of the site, which opens in a tab of its own. The event is
  // awaited from before the tap, so that the new tab isn't missed.
  const opening = page.waitForEvent('popup');
  await button('Open in browser').tap();
  const site = await opening;
  await site.getByRole('button', { name: 'Continue' }).tap();
  await expect(site.getByText('in its new phase')).toBeVisible();
  await site.close();

  // A new context shares no storage with the first, so the student can log in while the teacher
  // stays logged in.
  const student = await (await browser.newContext(devices['Pixel 7'])).newPage();
  const result = student.locator('addon-mod-workshop-index');
  await logIn(student, server, 'aino');
  await open(student, NAME);
  // The grade that the teacher has chosen above, 77 of 80, must arrive here unchanged.
  await expect(result.getByText('77 / 80')).toBeVisible();
  await expect(result.getByText('Feedback by Tomás Ribeiro')).toBeVisible();
  await expect(result.getByText('I can hear it.')).toBeVisible();
});

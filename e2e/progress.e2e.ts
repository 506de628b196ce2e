/*
 * Checks how progress is shown and changed: competencies, the completion of a course, learning
 * plans, and notes by a teacher. The stories share two helpers for moving around, and each begins
 * with its own login. Where something is changed, the test first waits for the old state or for a
 * sign of the change, so that a later check cannot pass on what was there before.
 */
import type { Page } from '@playwright/test';
import { logIn } from './steps';
import { expect, test } from './test';

/**
 * Looks for the button inside the page of courses, as Ionic keeps earlier pages in the document
 * and another one may list the same course.
 */
async function openCourse(page: Page, name: string): Promise<void> {
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.locator('page-core-courses-my').getByRole('button', { name }).tap();
}

/**
 * Several pages can have a back button at once. The last visible one belongs to the page on top.
 */
const goBack = (page: Page): Promise<void> => page.locator('ion-back-button:visible').last().tap();

test('a student sees what is learnt, and completes a course', async ({ page, server }) => {
  await logIn(page, server, 'student');
  await openCourse(page, 'Mountains');
  await page.getByRole('tab', { name: 'Competencies' }).tap();
  await expect(page.getByText('You are proficient in 1 of the 2 competencies of this course.')).toBeVisible();
  await page.getByRole('button', { name: /Reads a map/ }).tap();
  await expect(page.getByText('The course “Mountains” was completed.')).toBeVisible();

  await goBack(page);
  await page.getByRole('tab', { name: 'Completion' }).tap();
  await page.getByRole('button', { name: 'Mark the course as completed' }).tap();
  // The pattern covers the whole text, so a longer one that merely contains the word does not
  // count.
  await expect(page.getByRole('definition').filter({ hasText: /^Completed$/ })).toBeVisible();
});

test('what is done in a course counts at once', async ({ page, server }) => {
  await logIn(page, server, 'student');
  await openCourse(page, 'Bridges and how they stand');
  const completion = page.getByRole('tab', { name: 'Completion' });
  // A locator is looked up at each use, so it can be made before the report is open and also finds
  // the report as it is later.
  const guide = page.locator('page-addon-course-completion-report ion-item').filter({ hasText: 'Course guide' });
  await completion.tap();
  // The state at the start. Without this check, the "No" at the end would not prove a change.
  await expect(guide).toContainText('Yes');

  // Without `exact`, "Course" would also match the tab "My courses".
  await page.getByRole('tab', { name: 'Course', exact: true }).tap();
  await page.getByRole('button', { name: 'Course index' }).tap();
  await page.locator('ion-modal').getByRole('button', { name: 'General', exact: true }).tap();
  // The name of the button tells the state, and a tap reverses it. Waiting for the other name
  // makes sure that the change is through before the report is opened again.
  await page.getByRole('button', { name: 'Course guide is marked as done' }).tap();
  await expect(page.getByRole('button', { name: 'Mark Course guide as done' })).toBeVisible();
  await completion.tap();
  await expect(guide).toContainText('No');
});

test('a learning plan leads to its competencies', async ({ page, server }) => {
  await logIn(page, server, 'student');
  await page.getByRole('button', { name: 'User account' }).first().tap();
  await page.getByRole('button', { name: 'Learning plans' }).tap();
  await page.getByRole('button', { name: /Become a bridge engineer/ }).tap();
  await expect(page.getByText('Proficient in 2 of 4 competencies')).toBeVisible();
  await page.getByRole('button', { name: /Draws to scale/ }).tap();
  await page.getByRole('button', { name: 'Sees the forces in a structure - ENG-1.1' }).tap(); // a related competency
  await expect(page.getByText('Tells of each part of a bridge').last()).toBeVisible();
});

test('a teacher writes a note without a connection, and it arrives', async ({ page, context, server }) => {
  await logIn(page, server, 'teacher');
  await openCourse(page, 'Bridges and how they stand');
  await page.getByRole('tab', { name: 'Participants' }).tap();
  await page.getByRole('button', { name: 'Mei Lin' }).last().tap();
  await page.getByRole('button', { name: 'Notes', exact: true }).last().tap();
  // Read as markup, the text from "<" on would be taken for a tag and vanish. It has to appear as
  // it was written.
  await expect(page.getByText('if x<y then z & so on')).toBeVisible();

  await page.getByRole('button', { name: 'Add a note' }).tap();
  const modal = page.locator('ion-modal');
  await modal.getByRole('textbox', { name: 'Note' }).fill('Draws bridges in her sleep.');
  // The form is opened and filled online, so saving the note is the step that has to work without
  // a line.
  await context.setOffline(true);
  await modal.getByRole('button', { name: 'Add a note' }).tap();
  await expect(page.getByText('Not sent yet')).toBeVisible();

  await context.setOffline(false);
  // Nothing is tapped after the line is back, so the app has to send the note by itself.
  await expect(page.getByText('Not sent yet')).toHaveCount(0);
  await expect(page.getByText('Draws bridges in her sleep.')).toBeVisible();
  await expect(page).not.toHaveTitle(/script/);
});

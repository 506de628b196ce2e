// Steps that many tests begin with.
import { expect, type Locator, type Page } from '@playwright/test';
import type { startServer } from '../demo-site/server';

type Server = Awaited<ReturnType<typeof startServer>>;

/** Opens the app for the first time, and logs in to the demo site. */
export async function logIn(page: Page, server: Server, username: string): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const field = (name: string) => page.getByRole('textbox', { name });
  await page.goto(server.url);
  await button('I’m a learner').tap();
  await field('Your site’s address').fill(server.site.url);
  await button('Connect').tap();
  await field('Username').fill(username);
  await field('Password').fill('quince');
  await button('Log in').tap();
  await skipTours(page);
}

/** Closes user tours whenever they appear. They can appear at any moment, and disappear when their page is left. */
export async function skipTours(page: Page): Promise<void> {
  // not tapped, as a tap waits until the tour has stopped moving, which can take longer than the tour is there
  const skip = (tour: Locator): Promise<void> =>
    tour.dispatchEvent('click', undefined, { timeout: 2000 }).catch(() => undefined);
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), skip, { noWaitAfter: true });
}

/** Opens a section of the course "The practice room". */
export async function openPractice(page: Page, section: string): Promise<void> {
  const courses = page.locator('page-core-courses-my');
  // only searched on the page of the courses, as the dashboard has the same button
  const room = courses.getByRole('button', { name: 'The practice room' });
  // tries again, as a user tour may have covered the button, or the app's first page may only have opened after the tap
  await expect(async () => {
    await page.getByRole('tab', { name: 'My courses' }).tap();
    // teachers have many courses, so the last one has to be scrolled into view
    await courses.getByRole('button', { name: 'More options' }).last().scrollIntoViewIfNeeded({ timeout: 10_000 });
    await room.tap({ timeout: 10_000 });
  }).toPass();
  // the course is too long to search for the section in it
  await page.getByRole('button', { name: 'Course index' }).tap();
  // `ion-modal` instead of the role "dialog", as the role belongs to an element that doesn't contain the buttons
  await page.locator('ion-modal').getByRole('button', { name: section, exact: true }).tap();
}

/** Waits until all files of the app are stored on the device. This only begins some time after the start. */
export async function waitForStoredApp(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true);
}

/** Waits until all pages have stopped moving. Otherwise, taps into a frame could miss. */
export async function waitForRest(page: Page): Promise<void> {
  await expect
    .poll(() =>
      page.evaluate(() =>
        document
          .getAnimations()
          .some(
            (animation) =>
              animation.playState === 'running' && animation.effect?.getComputedTiming().iterations !== Infinity,
          ),
      ),
    )
    .toBe(false);
}

// What many stories begin with.
import { expect, type Locator, type Page } from '@playwright/test';
import type { startServer } from '../demo-site/server';

type Server = Awaited<ReturnType<typeof startServer>>;

/** Starts the app for the first time, and logs in to its demo site. */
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

/** Tours come up when something is seen for the first time, at any moment, and go with its page. */
export async function skipTours(page: Page): Promise<void> {
  const skip = (tour: Locator): Promise<void> => tour.tap({ timeout: 2000 }).catch(() => undefined);
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), skip, { noWaitAfter: true });
}

/** Opens the practice room at one of its sections. */
export async function openPractice(page: Page, section: string): Promise<void> {
  const courses = page.locator('page-core-courses-my');
  const room = courses.getByRole('button', { name: 'The practice room' }); // the dashboard knows it as well
  await expect(async () => { // a tour may take the tap, and the first page may come after it
    await page.getByRole('tab', { name: 'My courses' }).tap();
    await courses.getByRole('button', { name: 'More options' }).last().scrollIntoViewIfNeeded({ timeout: 10_000 }); // teachers have many courses
    await room.tap({ timeout: 10_000 });
  }).toPass();
  await page.getByRole('button', { name: 'Course index' }).tap(); // the course is long
  await page.locator('ion-modal').getByRole('button', { name: section, exact: true }).tap(); // its contents are not within the role
}

/** The app is brought to the device some time after its start. */
export async function waitForStoredApp(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(async () => !!await caches.match('/')), { timeout: 60_000 }).toBe(true);
}

/** Waits until pages have come to rest: a tap into a frame misses what is still sliding in. */
export async function waitForRest(page: Page): Promise<void> {
  await expect.poll(() => page.evaluate(() => document.getAnimations().some((animation) => (
    animation.playState === 'running' && animation.effect?.getComputedTiming().iterations !== Infinity
  )))).toBe(false);
}

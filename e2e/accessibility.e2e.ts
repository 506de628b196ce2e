import axe from 'axe-core';
import type { Page } from '@playwright/test';
import { logIn } from './steps';
import { expect, test } from './test';

declare global {
  interface Window { axe: typeof axe }
}

/** The system's own text for it has the name of the activity in the middle of what is seen. */
const KNOWN = { rule: 'label-content-name-mismatch', element: 'completioninfo' };

/** What keeps people from using the page that is shown, with the places. */
async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(() => window.axe.run(document, { resultTypes: ['violations'] }));
  return violations.filter(({ impact }) => impact === 'serious' || impact === 'critical').flatMap(({ id, nodes }) => nodes
    .filter(({ html }) => id !== KNOWN.rule || !html.includes(KNOWN.element))
    .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary}`));
}

for (const scheme of ['Light', 'Dark']) {
  test(`the main pages can be read, heard and used with keys: ${scheme}`, async ({ page, server }) => {
    test.slow();
    const tab = (name: string) => page.getByRole('tab', { name, exact: true }).tap();
    const button = (name: string) => page.getByRole('button', { name });
    const check = async (name: string): Promise<void> => {
      await expect(page.locator('.core-loading-container').filter({ visible: true })).toHaveCount(0);
      // what is just fading in has little contrast
      await expect.soft.poll(() => findBarriers(page), { message: name, timeout: 10_000 }).toEqual([]);
    };

    await page.goto(server.url);
    await button('I’m a learner').waitFor();
    await check('the first screen');
    await logIn(page, server, 'student');
    await tab('More');
    await check('the menu');
    await button('App settings').tap();
    await button('General').tap();
    await page.locator('ion-select').filter({ hasText: 'Colours' }).tap();
    await page.locator('ion-action-sheet').getByText(scheme, { exact: true }).tap();
    await check('settings');

    for (const from of ['general', 'settings']) {
      await button('Back').filter({ visible: true }).last().tap();
      await expect(page).not.toHaveURL(new RegExp(`/${from}$`));
    }
    await tab('Home');
    await check('the dashboard');
    await button('User account').tap();
    await check('the user menu');
    await button('Close').tap();
    await tab('Site home');
    await check('the site home');
    await tab('My courses');
    await check('courses');
    await button('Bridges and how they stand').tap();
    await check('a course');
    await tab('Grades');
    await check('grades');
    await tab('Course');
    await button('Course index').tap();
    await check('the index of a course');
  });
}

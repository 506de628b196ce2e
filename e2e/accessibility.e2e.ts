/*
 * Walks through the main pages of the app, once in light and once in dark colours, and has
 * axe-core judge each of them in the browser. The check in the test waits until nothing is loading
 * and then polls findBarriers until its list is empty. These checks are soft, so a page with
 * problems fails the test but doesn't end the walk. The colours are chosen in the settings, so the
 * first screen and the menu are checked before that.
 */
import axe from 'axe-core';
import type { Page } from '@playwright/test';
import { logIn } from './steps';
import { expect, test } from './test';

declare global {
  interface Window {
    axe: typeof axe;
  }
}

/**
 * A known fault: the name of this element for screen readers comes from the site, and contains the visible text only in
 * the middle.
 */
const KNOWN = { rule: 'label-content-name-mismatch', element: 'completioninfo' };

/** Finds serious accessibility problems on the current page, and the elements that have them. */
async function findBarriers(page: Page): Promise<string[]> {
  // Defines window.axe in the page. Repeated at each call, as loading another document removes it.
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(() => window.axe.run(document, { resultTypes: ['violations'] }));
  // Findings of lower impact are dropped. An element of the known fault is only skipped for that
  // one rule, and still counts for others.
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes
        .filter(({ html }) => id !== KNOWN.rule || !html.includes(KNOWN.element))
        .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary}`),
    );
}

for (const scheme of ['Light', 'Dark']) {
  test(`the main pages can be read, heard and used with keys: ${scheme}`, async ({ page, server }) => {
    test.slow();
    const tab = (name: string) => page.getByRole('tab', { name, exact: true }).tap();
    const button = (name: string) => page.getByRole('button', { name });
    const check = async (name: string): Promise<void> => {
      await expect(page.locator('.core-loading-container').filter({ visible: true })).toHaveCount(0);
      // checks repeatedly, as elements have too little contrast while they are fading in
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

    // Waits until the address no longer ends with the page that was left, first 'general' and then
    // 'settings'. Otherwise the second tap could hit the button of a page that is still closing.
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

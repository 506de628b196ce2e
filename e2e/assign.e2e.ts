import type { Page } from '@playwright/test';
import { expect, test } from './test';

async function logIn(page: Page, url: string, siteUrl: string, user: string): Promise<void> {
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (tour) => tour.tap());
  await page.goto(url);
  await page.getByRole('button', { name: 'I’m a learner' }).tap();
  await page.getByRole('textbox', { name: 'Your site’s address' }).fill(siteUrl);
  await page.getByRole('button', { name: 'Connect', exact: true }).tap();
  await page.getByRole('textbox', { name: 'Username' }).fill(user);
  await page.getByRole('textbox', { name: 'Password' }).fill('quince');
  await page.getByRole('button', { name: 'Log in' }).tap();
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await page.getByRole('button', { name: 'The practice room' }).tap();
}

test('a student writes in a tunnel, and the site has the work once the train is out of it', async ({ page, context, server }) => {
  await logIn(page, server.url, server.site.url, 'aino');
  const open = () => page.getByRole('button', { name: 'Write about a bridge', exact: true }).tap();
  await open();
  await page.getByRole('button', { name: 'Add submission' }).tap();
  await page.getByRole('textbox', { name: 'Online text' }).fill('An arch never sleeps.');
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Save', exact: true }).tap();
  await expect(page.getByText('Not sent yet')).toBeVisible();

  await context.setOffline(false);
  await page.getByRole('button', { name: 'Back' }).last().tap();
  await open();
  const sent = () => server.site.received.filter(({ name }) => name === 'mod_assign_save_submission').map(({ params }) => JSON.stringify(params));
  await expect.poll(sent).toEqual([expect.stringContaining('An arch never sleeps.')]);
});

test('a teacher grades a submission', async ({ page, server }) => {
  await logIn(page, server.url, server.site.url, 'teacher');
  await page.getByRole('button', { name: 'The essay of the class', exact: true }).tap();
  await page.getByText('Participants', { exact: true }).tap();
  await page.getByText('Chiara Conti').tap();
  await page.getByRole('tab', { name: 'Grade' }).tap();
  await page.getByRole('textbox', { name: 'Grade out of 100' }).fill('85');
  await page.getByRole('button', { name: 'Done' }).tap();
  await expect.poll(() => server.site.received.some(({ name }) => name === 'mod_assign_submit_grading_form')).toBe(true);
});

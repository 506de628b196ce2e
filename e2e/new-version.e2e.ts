import type { RequestListener } from 'node:http';
import { logIn } from './steps';
import { expect, test } from './test';

test.use({ hasNewPhone: true });

test('a page that the server has no longer opens once the new version is loaded', async ({ page, server }) => {
  const calendar = page.getByRole('button', { name: 'Calendar' }).last();
  await logIn(page, server, 'student');
  await page.getByRole('tab', { name: 'More' }).tap();
  await expect(calendar).toBeVisible();

  const [answer] = server.server.listeners('request') as RequestListener[];
  server.server.removeAllListeners('request').on('request', (request, response) => {
    if (/\/chunk-\w+\.js$/.test(request.url!)) response.writeHead(404).end();
    else answer(request, response);
  });
  const load = page.getByRole('button', { name: 'There is a new version of the app' });
  await expect(async () => {
    // the app may have missed another file meanwhile, and its message stands above the menu
    if (!(await load.isVisible())) await calendar.tap({ timeout: 5000 });
    await expect(load).toBeVisible({ timeout: 10_000 });
  }).toPass();

  server.server.removeAllListeners('request').on('request', answer);
  await load.tap();
  await expect(load).toBeHidden();
  await calendar.tap();
  await expect(page.locator('page-addon-calendar-index')).toBeVisible();
});

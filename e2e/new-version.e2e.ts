import type { IncomingMessage, RequestListener } from 'node:http';
import { logIn } from './steps';
import { expect, test } from './test';

test.use({ hasNewPhone: true });

test('a page that the server has no longer opens once the new version is loaded', async ({ page, server }) => {
  const calendar = page.getByRole('button', { name: 'Calendar' }).last();
  const [answer] = server.server.listeners('request') as RequestListener[];
  const lack = (isMissing: (request: IncomingMessage) => boolean) =>
    server.server.removeAllListeners('request').on('request', (request, response) => {
      if (isMissing(request)) response.writeHead(404).end();
      else answer(request, response);
    });
  // Without the start page, the device stores nothing. Otherwise, a slow phone would have the whole app by the time
  // somebody opens the calendar.
  const isForStoring = ({ url, headers }: IncomingMessage) => url === '/' && headers['sec-fetch-mode'] !== 'navigate';
  lack(isForStoring);
  await logIn(page, server, 'student');
  await page.getByRole('tab', { name: 'More' }).tap();
  await expect(calendar).toBeVisible();

  lack((request) => isForStoring(request) || /\/chunk-\w+\.js$/.test(request.url!));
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

test('the app starts with a plain reload once a half-copied script is whole on the server', async ({
  page,
  server,
}) => {
  const [answer] = server.server.listeners('request') as RequestListener[];
  server.server.removeAllListeners('request').on('request', (request, response) => {
    if (!/\/main-\w+\.js$/.test(request.url!)) return void answer(request, response);
    // browsers keep it for a year
    response.writeHead(200, { 'Content-Type': 'text/javascript', 'Cache-Control': 'max-age=31536000, immutable' });
    response.end('const half = {');
  });
  await page.goto(server.url);
  await expect(page.getByText('The app could not be loaded')).toBeVisible();

  server.server.removeAllListeners('request').on('request', answer);
  await page.reload();
  await expect(page.getByRole('button', { name: 'I’m a learner' })).toBeVisible();
});

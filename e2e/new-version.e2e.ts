/*
 * Puts a filter before the request handler of the demo server, to act out a server whose scripts
 * are missing or half copied. The tests take the original handler first, let the filter spoil some
 * scripts, and put the handler back before the app loads again. Two tests spoil a page that is
 * opened later, and one spoils the main script, so that the app cannot even start.
 */
import type { IncomingMessage, RequestListener } from 'node:http';
import { logIn } from './steps';
import { expect, test } from './test';

test.use({ hasNewPhone: true });

/**
 * The brace is never closed, so the browser reports a syntax error although the answer has status
 * 200.
 */
const HALF = 'const half = {';
/** Browsers keep scripts for a year. */
const SCRIPT = { 'Content-Type': 'text/javascript', 'Cache-Control': 'max-age=31536000, immutable' };

for (const [state, half] of [
  ['no longer', undefined],
  ['only in part', HALF],
] as const)
  test(`a page that the server has ${state} opens once the new version is loaded`, async ({ page, server }) => {
    const calendar = page.getByRole('button', { name: 'Calendar' }).last();
    // Has to be taken before the first `lack`, which removes it from the server.
    const [answer] = server.server.listeners('request') as RequestListener[];
    // Replaces the filter of an earlier call instead of adding to it, as all listeners go and
    // `answer` stays the original one. That is why the second call has to repeat `isForStoring`.
    const lack = (isMissing: (request: IncomingMessage) => boolean) =>
      server.server.removeAllListeners('request').on('request', (request, response) => {
        if (!isMissing(request)) answer(request, response);
        else if (half) response.writeHead(200, SCRIPT).end(half);
        else response.writeHead(404).end();
      });
    // Without the start page, the device stores nothing. Otherwise, a slow phone would have the whole app by the time
    // somebody opens the calendar.
    const isForStoring = ({ url, headers }: IncomingMessage) => url === '/' && headers['sec-fetch-mode'] !== 'navigate';
    lack(isForStoring);
    await logIn(page, server, 'student');
    await page.getByRole('tab', { name: 'More' }).tap();
    await expect(calendar).toBeVisible();

    // Comes after the login, so the scripts needed up to the menu have loaded normally. From here
    // on, a path such as "/chunk-AB12.js" fails.
    lack((request) => isForStoring(request) || /\/chunk-\w+\.js$/.test(request.url!));
    const load = page.getByRole('button', { name: 'There is a new version of the app' });
    await expect(async () => {
      // the app may have missed another file meanwhile, and its message stands above the menu
      if (!(await load.isVisible())) await calendar.tap({ timeout: 5000 });
      await expect(load).toBeVisible({ timeout: 10_000 });
    }).toPass();

    // The whole files have to be back before the tap, as the app then loads them again.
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
    response.writeHead(200, SCRIPT).end(HALF);
  });
  await page.goto(server.url);
  await expect(page.getByText('The app could not be loaded')).toBeVisible();

  // The broken script came with a lifetime of a year, so the reload succeeds only if the browser
  // does not simply run its stored copy again.
  server.server.removeAllListeners('request').on('request', answer);
  await page.reload();
  await expect(page.getByRole('button', { name: 'I’m a learner' })).toBeVisible();
});

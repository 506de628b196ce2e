import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { devices, type Page } from '@playwright/test';
import { allowOwnScripts } from '../tools/build/start-page.mjs';
import { chromium } from '../tools/chromium';
import { hasNginx } from '../tools/nginx.mjs';
import { Nginx } from './nginx';
import { waitForStoredApp } from './steps';
import { expect, test } from './test';

const BUILT = process.env['E2E_APP'] ?? 'dist';
const URL = 'https://app.school.example';
const [OLD_TEXT, NEW_TEXT] = ['I’m a learner', 'I’m a pupil'];
const CHANGED = 'chunk-CHANGED0.js';

test('nginx sends the policy of the start page', () => {
  const [, policy] = /http-equiv="Content-Security-Policy" content="([^"]+)"/.exec(readFileSync(join(BUILT, 'index.html'), 'utf8'))!;
  const header = policy!.replace(/script-src (?:'sha256-\S+ )+\* blob:/, "script-src * blob: 'unsafe-inline'");
  expect(readFileSync('docs/nginx.conf', 'utf8')).toContain(`"${header}; frame-ancestors 'self'"`);
});

test('a device gets the next version once all of it has come, and loads only what has changed', async ({ playwright }) => {
  test.skip(!hasNginx(), 'nginx is not installed');
  test.slow();
  const folder = mkdtempSync(join(tmpdir(), 'update-'));
  const app = join(folder, 'app');
  cpSync(BUILT, app, { recursive: true });
  const server = new Nginx(folder);
  await server.start();
  const browser = await playwright.chromium.launch({
    ...chromium,
    args: [...chromium.args, '--ignore-certificate-errors', `--host-resolver-rules=MAP app.school.example:443 127.0.0.1:${server.port}`],
  });
  try {
    const page = await browser.newPage(devices['Pixel 7']);
    const expectText = (name: string) => expect(page.getByRole('button', { name })).toBeVisible();
    await page.goto(URL);
    await expectText(OLD_TEXT);
    await waitForStoredApp(page);
    const code = makeNextVersion(app);

    const tryInVain = async (makeMistake: (configuration: string) => string): Promise<void> => {
      await server.start(makeMistake);
      server.forgetPaths();
      await askForNextVersion(page);
      await expect.poll(() => server.paths).toContain(`/${CHANGED}`);
      await page.waitForTimeout(2000); // a device that took it nevertheless would go on
      await server.stop();
      await page.reload();
      await expectText(OLD_TEXT);
    };
    await tryInVain((configuration) => configuration.replace('location / {', `location = /${CHANGED} { return 444; } location / {`)); // no answer
    await tryInVain((configuration) => configuration.replaceAll('=404', '/index.html')); // a page in its place

    writeFileSync(join(app, CHANGED), code);
    await server.start();
    server.forgetPaths();
    await askForNextVersion(page);
    await expect.poll(() => page.evaluate(async (name) => (await (await caches.match('/'))!.text()).includes(name), CHANGED)).toBe(true);
    const editable = ['/assets/lang/en-us.json', '/assets/lang/en.json', '/assets/settings.js']; // asked for at each start
    expect(server.paths.filter((path) => path !== '/sw.js').sort()).toEqual(['/', ...editable, `/${CHANGED}`]);
    await server.stop();
    await page.reload();
    await expectText(NEW_TEXT);
    expect(await page.evaluate(() => document.documentElement.dataset['version'])).toBe('next');
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
});

/** The app asks by itself, some time after each start. */
async function askForNextVersion(page: Page): Promise<void> {
  await page.evaluate(async () => (await navigator.serviceWorker.ready).active!.postMessage({ keepApp: [] }));
}

/** Changes the built app as another build would: a text, and a part of the first screen, whose code this returns. */
function makeNextVersion(app: string): string {
  const change = (name: string, edit: (text: string) => string): void => {
    writeFileSync(join(app, name), edit(readFileSync(join(app, name), 'utf8')));
  };
  const codeOf = (name: string): string => readFileSync(join(app, name), 'utf8');
  const part = readdirSync(app).find((name) => name.startsWith('chunk-') && codeOf(name).includes('page-core-login-site'))!;
  change('assets/lang/en.json', (texts) => texts.replace(OLD_TEXT, NEW_TEXT));
  change('index.html', (html) => allowOwnScripts(html.replace(part, CHANGED)));
  return `${codeOf(part)};document.documentElement.dataset.version="next"`;
}

import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { devices, type Page } from '@playwright/test';
import { digest } from '../tools/build/content-names.mjs';
import { allowOwnScripts } from '../tools/build/start-page.mjs';
import { chromium } from '../tools/chromium';
import { hasNginx } from '../tools/nginx.mjs';
import { Nginx } from './nginx';
import { slowDownPages } from './slow';
import { waitForStoredApp } from './steps';
import { expect, test } from './test';

const BUILT = process.env['E2E_APP'] ?? 'dist';
const URL = 'https://app.school.example';
const [OLD_TEXT, NEW_TEXT] = ['I’m a learner', 'I’m a pupil'];

test('nginx sends the policy of the start page', () => {
  const [, policy] = /http-equiv="Content-Security-Policy" content="([^"]+)"/.exec(
    readFileSync(join(BUILT, 'index.html'), 'utf8'),
  )!;
  const header = policy.replace(/script-src (?:'sha256-\S+ )+\* blob:/, "script-src * blob: 'unsafe-inline'");
  expect(readFileSync('docs/nginx.conf', 'utf8')).toContain(`"${header}; frame-ancestors 'self'"`);
});

test('a device gets the next version once all of it has come, and loads only what has changed', async ({
  playwright,
}) => {
  test.skip(!hasNginx(), 'nginx is not installed');
  test.slow();
  const folder = mkdtempSync(join(tmpdir(), 'update-'));
  const app = join(folder, 'app');
  cpSync(BUILT, app, { recursive: true });
  const server = new Nginx(folder);
  const packs = listPacks(app);
  await server.start((configuration) =>
    configuration.replace('location / {', `location = /${packs.at(-1)} { return 444; } location / {`),
  );
  const browser = await playwright.chromium.launch({
    ...chromium,
    args: [
      ...chromium.args,
      '--ignore-certificate-errors',
      `--host-resolver-rules=MAP app.school.example:443 127.0.0.1:${server.port}`,
    ],
  });
  slowDownPages(browser);
  try {
    const page = await browser.newPage(devices['Pixel 7']);
    const expectText = (name: string) => expect(page.getByRole('button', { name })).toBeVisible();
    await page.goto(URL);
    await expectText(OLD_TEXT);

    // the connection is lost while the device gets the app for the first time
    await askForNextVersion(page);
    await expect.poll(() => server.paths).toContain(`/${packs.at(-1)}`);
    // some servers lead from "/" to the file, and browsers don't open a stored page that came like that
    await server.start((configuration) =>
      configuration.replace(/location = \/ .*/, 'location = / { absolute_redirect off; return 302 /index.html; }'),
    );
    server.forgetPaths();
    await askForNextVersion(
      page,
      await page.evaluate(() => performance.getEntriesByType('resource').map((file) => file.name)),
    );
    await waitForStoredApp(page);
    expect(server.paths.filter((path) => path.startsWith('/pack.'))).toEqual([`/${packs.at(-1)}`]);

    const { changed, code } = makeNextVersion(app);

    const tryInVain = async (
      makeMistake?: (configuration: string) => string,
      lastPath = `/${changed}`,
      requests = 1,
    ): Promise<void> => {
      await server.start(makeMistake);
      server.forgetPaths();
      await askForNextVersion(page);
      await expect.poll(() => server.paths.filter((path) => path === lastPath).length).toBeGreaterThanOrEqual(requests);
      // if the device had taken the update nevertheless, the app would use it by now
      await page.waitForTimeout(2000);
      await server.stop();
      await page.reload();
      await expectText(OLD_TEXT);
    };
    // the site doesn't answer
    await tryInVain((configuration) =>
      configuration.replace('location / {', `location = /${changed} { return 444; } location / {`),
    );
    // the site answers a page in place of the file
    await tryInVain((configuration) => configuration.replaceAll('=404', '/index.html'));

    // the file is half-copied, and the browser may keep it for a year, so the device asks for it twice
    writeFileSync(join(app, changed), code.slice(0, code.length / 2));
    await tryInVain(undefined, undefined, 2);

    writeFileSync(join(app, changed), code);
    // the start page is just being copied to the site
    const startPage = join(app, 'index.html');
    const html = readFileSync(startPage, 'utf8');
    writeFileSync(startPage, html.slice(0, html.indexOf('<body>')));
    await tryInVain(undefined, '/');
    writeFileSync(startPage, html);

    await server.start();
    server.forgetPaths();
    await askForNextVersion(page);
    await expect
      .poll(() => page.evaluate(async (name) => (await (await caches.match('/'))!.text()).includes(name), changed))
      .toBe(true);
    // the app reads these files again at each start
    const editable = ['/assets/lang/en-us.json', '/assets/lang/en.json', '/assets/settings.js'];
    expect(server.paths.filter((path) => path !== '/sw.js').sort()).toEqual(['/', ...editable, `/${changed}`]);
    await server.stop();
    await page.reload();
    await expectText(NEW_TEXT);
    expect(await page.evaluate(() => document.documentElement.dataset['version'])).toBe('next');

    // the school makes a mistake in a text
    const texts = '/assets/lang/en.json';
    writeFileSync(join(app, texts), '{ "core.yes": "Yes" "core.no": "No" }');
    await server.start();
    server.forgetPaths();
    await askForNextVersion(page, [URL + texts]);
    await expect.poll(() => server.paths).toContain(texts);
    await page.waitForTimeout(500);
    await server.stop();
    await page.reload();
    await expectText(NEW_TEXT);
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
});

/** Names of the packs from which a new device gets most files, in the order in which it asks for them. */
function listPacks(app: string): string[] {
  return readFileSync(join(app, 'index.html'), 'utf8').match(/pack\.\w+\.json/g)!;
}

/** Starts the update of the stored app at once. Otherwise, the app only does that some time after its start. */
async function askForNextVersion(page: Page, loaded: string[] = []): Promise<void> {
  await page.evaluate(
    async (keepApp) => (await navigator.serviceWorker.ready).active!.postMessage({ keepApp }),
    loaded,
  );
}

/**
 * Changes files of the built app in the same way as a new build: a text, and a part of the first page. Returns the name
 * and the code of that part, which isn't there yet.
 */
function makeNextVersion(app: string): { changed: string; code: string } {
  const change = (name: string, edit: (text: string) => string): void => {
    writeFileSync(join(app, name), edit(readFileSync(join(app, name), 'utf8')));
  };
  const codeOf = (name: string): string => readFileSync(join(app, name), 'utf8');
  const part = readdirSync(app).find(
    (name) => name.startsWith('chunk-') && codeOf(name).includes('page-core-login-site'),
  )!;
  const code = `${codeOf(part)};document.documentElement.dataset.version="next"`;
  const changed = `chunk-${digest(code)}.js`;
  change('assets/lang/en.json', (texts) => texts.replace(OLD_TEXT, NEW_TEXT));
  change('index.html', (html) => allowOwnScripts(html.replace(part, changed)));
  return { changed, code };
}

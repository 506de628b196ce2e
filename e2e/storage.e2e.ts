import { chromium, type Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import { expect, test as base } from './test';

/**
 * Address of a page that writes to a database without a pause, and counts the records that the database has confirmed.
 */
const test = base.extend<{ diary: string }>({
  diary: async ({}, use) => {
    const { url, server } = await startServer({ app: 'dist-gallery' });
    await use(`${url}/#storage`);
    server.close();
    server.closeAllConnections();
  },
});
test.use({ hasNewPhone: true });

/** Waits until more records than `count` are confirmed, and answers their number. */
async function savedBeyond(page: Page, count: number): Promise<number> {
  const saved = async (): Promise<number> => Number(await page.locator('#saved').textContent());
  await expect.poll(saved).toBeGreaterThan(count);
  return saved();
}

/**
 * How many records the page has found when it was opened. The numbers of both tables must be equal, as they are written
 * in one transaction.
 */
async function found(page: Page): Promise<number> {
  await expect(page.locator('#found')).toHaveText(/^(\d+) days, \1 nights$/);
  return parseInt((await page.locator('#found').textContent())!);
}

async function useHere(page: Page): Promise<void> {
  await expect(page.getByRole('heading', { name: 'The app is open in another tab' })).toBeVisible();
  await page.getByRole('button', { name: 'Use here' }).click();
}

test('a browser killed in mid-write loses nothing that was saved', async ({ diary, launchOptions }, info) => {
  let saved = 0;
  for (let time = 0; time < 3; time++) {
    const context = await chromium.launchPersistentContext(info.outputPath('profile'), launchOptions);
    const [page] = context.pages();
    await page.goto(diary);
    expect(await found(page)).toBeGreaterThanOrEqual(saved);

    saved = await savedBeyond(page, saved + 50);
    const killed = context.waitForEvent('close');
    const browser = await context.browser()!.newBrowserCDPSession();
    // fails, as the browser has ended before it could answer
    browser.send('Browser.crash').catch(() => undefined);
    await killed;
  }
});

test('a second tab takes over what the first has written', async ({ diary, context, page: first }) => {
  await first.goto(diary);
  const saved = await savedBeyond(first, 50);
  const second = await context.newPage();

  await second.goto(diary);
  await useHere(second);
  expect(await found(second)).toBeGreaterThan(saved);

  await useHere(first);
  expect(await found(first)).toBeGreaterThan(saved);
});

test('a full device still opens what it has', async ({ diary, context, page }) => {
  await page.goto(diary);
  await expect
    .poll(() =>
      page.evaluate(async () => {
        const root = await navigator.storage.getDirectory();
        return root.getFileHandle('reserve').then(
          async (file) => (await file.getFile()).size,
          () => 0,
        );
      }),
    )
    .toBeGreaterThan(0);
  const saved = await savedBeyond(page, 50);
  const browser = await context.newCDPSession(page);
  const { usage } = await page.evaluate(() => navigator.storage.estimate());
  await browser.send('Storage.overrideQuotaForOrigin', { origin: new URL(diary).origin, quotaSize: usage! });
  await page.reload();
  expect(await found(page)).toBeGreaterThanOrEqual(saved);
});

/** Tidies the memory of a worker without a pause, as the browser does now and then. */
async function tidy(): Promise<void> {
  const { gc } = globalThis as unknown as { gc(options: object): Promise<void> };
  for (const end = Date.now() + 5000; Date.now() < end;) await gc({ type: 'major', execution: 'async' });
}

test('the databases open while the browser tidies its memory', async ({ diary, launchOptions }) => {
  const browser = await chromium.launch({ ...launchOptions, args: [...launchOptions.args!, '--js-flags=--expose-gc'] });
  const page = await browser.newPage();
  // fails when the worker ends
  page.on('worker', (worker) => void worker.evaluate(tidy).catch(() => undefined));
  await page.goto(diary);
  await savedBeyond(page, 0);
  await browser.close();
});

import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import { waitForStoredApp } from './steps';
import { expect, test } from './test';

test.use({ hasNewPhone: true });

/**
 * What is left of the requests for a page, its scripts, its styles and its workers when the service worker ends at a
 * request for "/end": nobody answers them.
 */
const LOSE_PAGE = `
  let hasEnded = false;
  addEventListener('fetch', (event) => {
    hasEnded ||= event.request.url.endsWith('/end');
    if (!hasEnded || event.request.mode === 'cors') return;
    event.stopImmediatePropagation();
    event.respondWith(new Promise(() => undefined));
  });
`;

/** The service worker has ended at a request for "/end": browsers fail the scripts that a tap needs until it is back. */
const FAIL_SOME = `
  let hasEnded = false;
  let back;
  addEventListener('fetch', (event) => {
    hasEnded ||= event.request.url.endsWith('/end');
    if (!hasEnded || !event.request.url.includes('/chunk-')) return;
    back ??= Date.now() + 300;
    if (Date.now() > back) return;
    event.stopImmediatePropagation();
    event.respondWith(Response.error());
  });
`;

/** Opens the app with a service worker that runs this script first. */
async function useWith(script: string, page: Page, use: (url: string) => Promise<void>): Promise<void> {
  const app = mkdtempSync(join(tmpdir(), 'lost-'));
  cpSync(process.env['E2E_APP'] ?? 'dist', app, { recursive: true });
  const worker = join(app, 'sw.js');
  writeFileSync(worker, script + readFileSync(worker, 'utf8'));
  const { url, server } = await startServer({ app });
  try {
    await page.goto(url);
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await use(url);
  } finally {
    server.close();
    server.closeAllConnections();
    rmSync(app, { recursive: true });
  }
}

test('the app starts although the service worker answers nothing that the page needs', async ({ page }) => {
  await useWith(LOSE_PAGE, page, async (url) => {
    await waitForStoredApp(page);
    await page.evaluate(() => fetch('/end'));
    await page.goto(url, { waitUntil: 'commit' });
    await expect(page.getByRole('button', { name: 'I’m a learner' })).toBeVisible();
  });
});

test('a tap counts although the browser has failed to load what it needs', async ({ page }) => {
  await useWith(FAIL_SOME, page, async () => {
    await page.getByRole('button', { name: 'I’m a learner' }).tap();
    const settings = page.getByRole('button', { name: 'Settings' });
    await settings.waitFor();
    await page.evaluate(() => fetch('/end'));
    await settings.tap();
    await expect(page.getByText('Space usage')).toBeVisible({ timeout: 10_000 });
  });
});

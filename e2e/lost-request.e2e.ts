import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import { expect, test } from './test';

test.use({ hasNewPhone: true });

/** What is left of a request when the process of the service worker ends: nobody answers the first one for a worker. */
const LOSE_ONE = `
  let isLost = false;
  addEventListener('fetch', (event) => {
    if (isLost || event.request.destination !== 'worker' || !event.request.referrer.endsWith('?again')) return;
    isLost = true;
    event.stopImmediatePropagation();
    event.respondWith(new Promise(() => undefined));
  });
`;

/** As on a slow phone, the page gets nothing in its first seconds. */
const BE_SLOW = `
  let isReady;
  addEventListener('fetch', (event) => {
    if (!event.request.referrer.endsWith('?again')) return;
    isReady ??= new Promise((done) => setTimeout(done, 12000));
    event.stopImmediatePropagation();
    event.respondWith(isReady.then(() => fetch(event.request)));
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

/** The line breaks when the device has got the start page. */
const BREAK_OFF = `
  addEventListener('fetch', (event) => {
    if (!event.request.referrer.endsWith('?again')) return;
    event.stopImmediatePropagation();
    event.respondWith(Response.error());
  });
`;

/** Starts the app for the second time, with a service worker that runs this script first. */
async function startAgain(page: Page, script: string, name = 'I’m a learner', use?: () => unknown): Promise<void> {
  const app = mkdtempSync(join(tmpdir(), 'lost-'));
  cpSync(process.env['E2E_APP'] ?? 'dist', app, { recursive: true });
  const worker = join(app, 'sw.js');
  writeFileSync(worker, script + readFileSync(worker, 'utf8'));
  const { url, server } = await startServer({ app });
  try {
    await page.goto(url);
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await page.goto(`${url}/?again`);
    await expect(page.getByRole('button', { name })).toBeVisible();
    await use?.();
  } finally {
    server.close();
    server.closeAllConnections();
    rmSync(app, { recursive: true });
  }
}

test('the app starts although the browser has lost a request for its databases', async ({ page }) => {
  await startAgain(page, LOSE_ONE);
});

test('a tap counts although the browser has failed to load what it needs', async ({ page }) => {
  await startAgain(page, FAIL_SOME, 'I’m a learner', async () => {
    await page.getByRole('button', { name: 'I’m a learner' }).tap();
    const settings = page.getByRole('button', { name: 'Settings' });
    await settings.waitFor();
    await page.evaluate(() => fetch('/end'));
    await settings.tap();
    await expect(page.getByText('Space usage')).toBeVisible({ timeout: 10_000 });
  });
});

test('a slow start does not begin anew', async ({ page }) => {
  await startAgain(page, BE_SLOW);
  const start = await page.evaluate(() => performance.getEntriesByType('navigation')[0].toJSON() as object);
  expect(start).toMatchObject({ type: 'navigate' });
});

test('who reads that the app could not be loaded is left alone', async ({ page }) => {
  await startAgain(page, BREAK_OFF, 'Try again');
  await page.waitForTimeout(11_000);
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible({ timeout: 1000 });
});

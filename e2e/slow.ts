import type { Browser, Page } from '@playwright/test';
import type { DemoSite } from '../demo-site/site';

/** Whether stories happen on a slow phone with a bad line. There, what relies on speed shows its faults. */
const isSlow = !!process.env['E2E_SLOW'];

/** By how much the processor is slowed down. */
const SLOWNESS = 4;

/** Each answer of the site comes late by up to so many milliseconds, and so they change their order. */
const JITTER = 1500;

/** The factor for all limits of time. */
export const patience = isSlow ? 3 : 1;

/** Slows down every page that this browser opens from now on. */
export function slowDownPages(browser: Browser): void {
  if (isSlow) browser.on('context', (context) => context.on('page', slowDown));
}

export function slowDownAnswers(site: DemoSite): void {
  if (isSlow) site.jitter = JITTER;
}

async function slowDown(page: Page): Promise<void> {
  try {
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
  } catch (error) {
    if (!page.isClosed()) throw error;
  }
}

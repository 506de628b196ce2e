import type { Browser, BrowserContext, CDPSession, Page } from '@playwright/test';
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
  if (isSlow) browser.on('context', slowDownContext);
}

export function slowDownAnswers(site: DemoSite): void {
  if (isSlow) site.jitter = JITTER;
}

function slowDownContext(context: BrowserContext): void {
  let isOffline = false;
  const sessions = new Map<Page, CDPSession>();
  // Without this, pages that open later would believe that they are online, as their second session doesn't know better.
  const tellState = (session: CDPSession): Promise<unknown> =>
    session.send('Network.overrideNetworkState', {
      offline: isOffline,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput: -1,
    });

  const setOffline = context.setOffline.bind(context);
  context.setOffline = async (offline) => {
    isOffline = offline;
    await setOffline(offline);
    await Promise.all(Array.from(sessions.values(), tellState));
  };
  context.on('page', async (page) => {
    try {
      const session = await context.newCDPSession(page);
      sessions.set(page, session);
      page.on('close', () => sessions.delete(page));
      await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
      if (isOffline) await tellState(session);
    } catch (error) {
      if (!page.isClosed()) throw error;
    }
  });
}

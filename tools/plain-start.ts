import { spawn } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import type { Readable, Writable } from 'node:stream';
import { chromium } from './chromium';

export interface PlainStart {
  /** Folder for the data of the browser. */
  folder: string;
  url: string;
  /** The factor by which the processor is slowed down. */
  slowness: number;
  /** Selector of an element. The start is over when it is visible and contains `text`. */
  selector: string;
  text?: string;
  /** How long the app stays open after the start, in milliseconds. */
  use?: number;
  /** Number of days by which the clock is moved forward. */
  day?: number;
}

interface Answer {
  id: number;
  result: { result?: { value: number }; targetInfos?: { type: string; targetId: string }[]; sessionId?: string };
}

const PATIENCE = 120_000;
const PHONE = { width: 412, height: 839, deviceScaleFactor: 2.625, mobile: true };

/**
 * Opens the app without Playwright and measures how long it takes until an element is visible. The developer tools that
 * Playwright uses make the browser read all scripts several times, so that the first start would take twice as long.
 */
export async function timePlainStart({
  folder,
  url,
  slowness,
  selector,
  text = '',
  use = 0,
  day = 0,
}: PlainStart): Promise<number> {
  const browser = spawn(
    chromium.executablePath!,
    [
      ...chromium.args,
      '--headless',
      '--no-sandbox',
      '--remote-debugging-pipe',
      `--user-data-dir=${folder}`,
      'about:blank',
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  const closed = new Promise((done) => browser.once('exit', done));
  const send = connect(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  try {
    const page = (await send('Target.getTargets')).targetInfos!.find(({ type }) => type === 'page')!;
    const { sessionId } = await send('Target.attachToTarget', { targetId: page.targetId, flatten: true });
    await send('Emulation.setDeviceMetricsOverride', PHONE, sessionId);
    await send('Emulation.setCPUThrottlingRate', { rate: slowness }, sessionId);
    await send('Page.enable', {}, sessionId);
    await send('Page.addScriptToEvaluateOnNewDocument', { source: playDay(day) + watch(selector, text) }, sessionId);
    // the browser needs some time for its own start
    await wait(2000);
    await send('Page.navigate', { url }, sessionId);
    for (const end = Date.now() + PATIENCE; Date.now() < end;) {
      await wait(500);
      const { result } = await send('Runtime.evaluate', { expression: 'window.thereAfter ?? 0' }, sessionId);
      if (!result?.value) continue;
      await wait(use);
      return result.value;
    }
    throw new Error(`After ${PATIENCE / 1000} seconds there is no ${selector} ${text}`);
  } finally {
    await send('Browser.close');
    await closed;
  }
}

/** Script that moves the clock of a page forward, so that stored data are outdated. */
export const playDay = (day: number): string => `{
  const { now } = Date;
  Date.now = () => now() + ${day * 24 * 60 * 60 * 1000};
}`;

/** Script that waits for the element and stores the time. */
const watch = (selector: string, text: string): string => `{
  const look = () => {
    const isThere = [...document.querySelectorAll(${JSON.stringify(selector)})].some(
      (element) => element.offsetHeight && element.checkVisibility() && element.textContent.includes(${JSON.stringify(text)}),
    );
    if (isThere) window.thereAfter = performance.now();
    else requestAnimationFrame(look);
  };
  look();
}`;

/** Connects to the browser. Each message ends with a zero character. */
function connect(
  output: Writable,
  input: Readable,
): (method: string, params?: object, sessionId?: string) => Promise<Answer['result']> {
  const waiting = new Map<number, (result: Answer['result']) => void>();
  let rest = '';
  input.on('data', (data: Buffer) => {
    const messages = (rest + data.toString()).split('\0');
    rest = messages.pop()!;
    for (const { id, result } of messages.map((message) => JSON.parse(message) as Answer)) waiting.get(id)?.(result);
  });
  let id = 0;
  return (method, params = {}, sessionId) =>
    new Promise((resolve) => {
      waiting.set(++id, resolve);
      output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
}

import { spawn } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import type { Readable, Writable } from 'node:stream';
import { chromium } from './chromium';

export interface PlainStart {
  /** Where the browser keeps what it stores. */
  folder: string;
  url: string;
  /** How much slower the processor is made. */
  slowness: number;
  /** What has to be there, of a size, for the start to be over; and a part of its text. */
  selector: string;
  text?: string;
  /** For how many milliseconds the app is used afterwards. */
  use?: number;
  /** How many days later than today it is. */
  day?: number;
}

interface Answer {
  id: number;
  result: { result?: { value: number }; targetInfos?: { type: string; targetId: string }[]; sessionId?: string };
}

const PATIENCE = 120_000;
const PHONE = { width: 412, height: 839, deviceScaleFactor: 2.625, mobile: true };

/**
 * Opens the browser and the app as people do, and tells after how many milliseconds something was there. Playwright's tools look into the
 * page, for which the browser reads all scripts several times: with them, the very first start takes twice as long.
 */
export async function timePlainStart({ folder, url, slowness, selector, text = '', use = 0, day = 0 }: PlainStart): Promise<number> {
  const browser = spawn(
    chromium.executablePath!,
    [...chromium.args, '--headless', '--no-sandbox', '--remote-debugging-pipe', `--user-data-dir=${folder}`, 'about:blank'],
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
    await wait(2000); // the browser itself is still starting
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

/** Makes it another day in a page: what the device has stored gets old. */
export const playDay = (day: number): string => `{
  const { now } = Date;
  Date.now = () => now() + ${day * 24 * 60 * 60 * 1000};
}`;

/** What runs in the page. */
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

/** Speaks to the browser: each message ends with a zero. */
function connect(output: Writable, input: Readable): (method: string, params?: object, sessionId?: string) => Promise<Answer['result']> {
  const waiting = new Map<number, (result: Answer['result']) => void>();
  let rest = '';
  input.on('data', (data: Buffer) => {
    const messages = (rest + data.toString()).split('\0');
    rest = messages.pop()!;
    for (const { id, result } of messages.map((message) => JSON.parse(message) as Answer)) waiting.get(id)?.(result);
  });
  let id = 0;
  return (method, params = {}, sessionId) => new Promise((resolve) => {
    waiting.set(++id, resolve);
    output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
  });
}

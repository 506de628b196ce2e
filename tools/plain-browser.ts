import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from './chromium';

export interface PlainPageOptions {
  /** Folder for the data of the browser. */
  folder: string;
  /** The factor by which the processor is slowed down. */
  slowness: number;
  /** Number of days by which the clock is moved forward. */
  day?: number;
}

export interface PlainPage {
  open(url: string): Promise<void>;
  /**
   * Runs a function in the page, and waits for its result. The function can only use its parameters and what the page
   * has, such as `whenShown`.
   */
  run<Params extends unknown[], Result>(
    script: (...params: Params) => Result | Promise<Result>,
    ...params: Params
  ): Promise<Result>;
}

declare global {
  /** Resolves when an element is visible that matches a selector and contains a text. */
  function whenShown(selector: string, text?: string): Promise<HTMLElement>;
  /** Taps on such an element as soon as it is visible. */
  function tap(selector: string, text?: string): Promise<void>;
  function fill(selector: string, text: string): Promise<void>;
}

interface Answer {
  id: number;
  error?: { message: string };
  result: {
    result?: { value: unknown };
    exceptionDetails?: { exception?: { description?: string } };
    targetInfos?: { type: string; targetId: string }[];
    sessionId?: string;
  };
}

type Send = (method: string, params?: object, sessionId?: string) => Promise<Answer['result']>;

const PHONE = { width: 412, height: 839, deviceScaleFactor: 2.625, mobile: true };

/** In milliseconds. */
const PATIENCE = 120_000;

/** Adds the functions for scripts to the page. */
function addHelpers(patience: number): void {
  // browsers forget the names of loaded files after the first 250
  performance.setResourceTimingBufferSize(5000);
  globalThis.whenShown = (selector, text = '') =>
    new Promise((resolve, reject) => {
      const end = performance.now() + patience;
      const look = (): void => {
        const shown = [...document.querySelectorAll<HTMLElement>(selector)].find(
          (element) => element.offsetHeight && element.checkVisibility() && element.textContent.includes(text),
        );
        if (shown) resolve(shown);
        else if (performance.now() > end) reject(new Error(`There is no ${selector} ${text}`));
        else requestAnimationFrame(look);
      };
      look();
    });
  globalThis.tap = async (selector, text) => (await whenShown(selector, text)).click();
  globalThis.fill = async (selector, text) => {
    const field = (await whenShown(selector)) as HTMLInputElement;
    field.value = text;
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
}

/** Moves the clock forward, so that stored data are outdated. */
function playDay(day: number): void {
  const { now } = Date;
  Date.now = () => now() + day * 24 * 60 * 60 * 1000;
}

/** A function as a script for the page. The compiler of this file names functions with `__name`. */
const toScript = <Params extends unknown[]>(run: (...params: Params) => unknown, ...params: Params): string =>
  `{ globalThis.__name ??= (named) => named; (${run.toString()})(${params.map((param) => JSON.stringify(param)).join()}) }`;

/**
 * Opens the browser without Playwright. The developer tools that Playwright uses make the browser read all scripts
 * several times, so that the app would take up to twice as long.
 */
export async function usePlainPage<T>(
  { folder, slowness, day = 0 }: PlainPageOptions,
  use: (page: PlainPage) => Promise<T>,
): Promise<T> {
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
    const source = toScript(playDay, day) + toScript(addHelpers, PATIENCE);
    await send('Page.addScriptToEvaluateOnNewDocument', { source }, sessionId);
    // the browser needs some time for its own start
    await wait(2000);
    return await use({
      open: async (url) => void (await send('Page.navigate', { url }, sessionId)),
      run: async (script, ...params) => {
        const request = { expression: toScript(script, ...params), awaitPromise: true, returnByValue: true };
        const { result, exceptionDetails } = await send('Runtime.evaluate', request, sessionId);
        if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? 'The script has failed');
        return result?.value as Awaited<ReturnType<typeof script>>;
      },
    });
  } finally {
    await send('Browser.close');
    await closed;
  }
}

/** Connects to the browser. Each message ends with a zero character. */
function connect(output: Writable, input: Readable): Send {
  const waiting = new Map<number, (answer: Answer) => void>();
  let rest = '';
  input.on('data', (data: Buffer) => {
    const messages = (rest + data.toString()).split('\0');
    rest = messages.pop()!;
    for (const answer of messages.map((message) => JSON.parse(message) as Answer)) waiting.get(answer.id)?.(answer);
  });
  let id = 0;
  return (method, params = {}, sessionId) =>
    new Promise((resolve, reject) => {
      waiting.set(++id, ({ result, error }) => (error ? reject(new Error(error.message)) : resolve(result)));
      output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
}

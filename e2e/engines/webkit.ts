/*
 * Runs the app in WebKit on a virtual screen and translates the commands of the tests into HTTP
 * requests to its driver. The screen comes first, as the driver needs its number, and the session
 * begins once the driver answers. Before that, the built app is copied and its workers get an
 * additional script, which changes file names throughout the copy.
 */
import { cp, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hasWebKit } from '../../tools/browser.mjs';
import { renameByContent } from '../../tools/build/content-names.mjs';
import { findFreePort } from '../../tools/ports.mjs';
import { Program } from './program';
import type { Engine, WebDriver, WebDriverCommands } from './webdriver';

/** Paths of the commands below the address of the session. */
const PATHS: Record<keyof WebDriverCommands, string> = {
  Navigate: 'url',
  ExecuteAsyncScript: 'execute/async',
  ElementClick: 'element/{id}/click',
  ElementSendKeys: 'element/{id}/value',
  SwitchToFrame: 'frame',
  GetWindowHandles: 'window/handles',
  SwitchToWindow: 'window',
  TakeScreenshot: 'screenshot',
};

export const webkit: Engine = { name: 'WebKit', isInstalled: hasWebKit(), prepareApp, start };

/** Opens a window with WebKit, the engine of iPhones, on a virtual screen. */
async function start(): Promise<WebDriver> {
  const data = await mkdtemp(join(tmpdir(), 'webkit-'));
  const port = await findFreePort();
  // With -displayfd 1, Xvfb picks a free display itself and writes its number to the standard
  // output.
  const screen = new Program('Xvfb', ['-displayfd', '1', '-screen', '0', '412x840x24', '-nolisten', 'tcp']);
  let driver: Program | undefined;
  // Also runs after a failed start, when there may be no driver yet. The browser goes before its
  // screen, and the folder that both no longer need goes last.
  const end = async (): Promise<void> => {
    await driver?.end();
    await screen.end();
    await rm(data, { recursive: true, force: true, maxRetries: 5 });
  };

  try {
    // The space or line break after the digits shows that the number is complete, as output can
    // arrive in pieces.
    const display = await screen.says(/^(\d+)\s/m);
    const running = (driver = new Program('WebKitWebDriver', [`--port=${port}`], {
      // the sandbox doesn't work for the user root
      DISPLAY: `:${display}`,
      HOME: data,
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
    }));
    const session = await beginSession(`http://127.0.0.1:${port}`);
    return {
      send: (name, parameters) => {
        // An element's id becomes a part of the path: ElementClick with the id "a1" goes to
        // element/a1/click. The path for frames has no such place, so there the id is just sent in
        // the body.
        const path = PATHS[name].replace('{id}', 'id' in parameters ? String(parameters.id) : '');
        // Commands without parameters, such as TakeScreenshot, have to be GET requests; leaving
        // out the parameters makes them so.
        return ask(`${session}/${path}`, Object.keys(parameters).length ? parameters : undefined);
      },
      log: () => running.output,
      end,
    };
  } catch (error) {
    await end();
    throw error;
  }
}

async function beginSession(driver: string): Promise<string> {
  // A refused connection counts as no answer yet. After 300 pauses of 100 ms, about 30 seconds,
  // this gives up.
  for (let tries = 0; !(await fetch(`${driver}/status`).catch(() => undefined)); tries++) {
    if (tries === 300) throw new Error('The driver of WebKit does not answer.');
    await new Promise((done) => setTimeout(done, 100));
  }
  const browser = { binary: join(import.meta.dirname, 'webkit-window.py'), args: [] };
  const { sessionId } = (await ask(`${driver}/session`, {
    capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': browser } },
  })) as { sessionId: string };
  return `${driver}/session/${sessionId}`;
}

/**
 * Both results and errors are inside of the value of an answer; the HTTP status tells them apart.
 */
async function ask(url: string, parameters?: object): Promise<unknown> {
  const answer = await fetch(url, parameters && { method: 'POST', body: JSON.stringify(parameters) });
  const { value } = (await answer.json()) as { value: unknown };
  if (answer.ok) return value;
  const { error, message } = value as { error: string; message: string };
  throw new Error(`${error}: ${message}`);
}

/** Copies the app and adds the script from sync-handles.js to its workers. */
async function prepareApp(app: string, copy: string): Promise<string> {
  await cp(app, copy, { recursive: true });
  const standIn = await readFile(join(import.meta.dirname, 'sync-handles.js'));
  const changed = (await readdir(copy)).filter((name) => /^worker-.*\.js$/.test(name));
  for (const name of changed) {
    const file = join(copy, name);
    // The script goes before the worker's own code, so that the functions are there when that code
    // runs.
    await writeFile(file, Buffer.concat([standIn, await readFile(file)]));
  }
  // Devices only keep scripts whose names tell their content. So these get new names, and so do those that name them.
  for (const name of changed) {
    const newName = renameByContent(copy, name);
    for (const other of (await readdir(copy)).filter((file) => /\.(?:js|html)$/.test(file))) {
      const text = await readFile(join(copy, other), 'utf8');
      if (!text.includes(name)) continue;
      await writeFile(join(copy, other), text.replaceAll(name, newName));
      // Just scripts with eight capitals or digits at the end of their names, such as
      // main-AB12CD34.js, are renamed. Each is listed once, or it would be renamed again under a
      // name that is gone.
      if (/-[A-Z\d]{8}\.js$/.test(other) && !changed.includes(other)) changed.push(other);
    }
  }
  // the policy of the start page names the scripts in it by their content, too
  const page = join(copy, 'index.html');
  const html = await readFile(page, 'utf8');
  // The new names change the text of the scripts in the page, so the old hashes no longer fit. The
  // hashes have to go, as browsers ignore 'unsafe-inline' next to one.
  await writeFile(page, html.replace(/(?:'sha256-[^']+' )+/, "'unsafe-inline' "));
  return copy;
}

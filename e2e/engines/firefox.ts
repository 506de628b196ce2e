/*
 * Starts a headless Firefox with a fresh profile and turns its Marionette port into the connection
 * that the tests use. The start reads the port from the output of the program, opens a session,
 * and hands out functions that share one socket. Each command gets a number, and the answer with
 * that number settles its promise. Ending the browser also removes the profile.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findFirefox } from '../../tools/browser.mjs';
import { Program } from './program';
import type { Engine, WebDriver } from './webdriver';

const SETTINGS = {
  // 0 lets Firefox choose a free port
  'marionette.port': 0,
  'devtools.console.stdout.content': true,
};

const file = findFirefox();
export const firefox: Engine = { name: 'Firefox', isInstalled: !!file, prepareApp: async (app) => app, start };

/** Starts the installed Firefox, and connects to its port for tests. */
async function start(): Promise<WebDriver> {
  const profile = await mkdtemp(join(tmpdir(), 'firefox-'));
  // Values are written without quotes, which suits numbers and booleans; a text would need quotes
  // of its own.
  const settings = Object.entries(SETTINGS).map(([name, value]) => `user_pref("${name}", ${value});\n`);
  await writeFile(join(profile, 'user.js'), settings);
  const firefox = new Program(file!, ['--headless', '--marionette', '--no-remote', '--profile', profile], {
    HOME: profile,
    MOZ_HEADLESS_WIDTH: '450',
    MOZ_HEADLESS_HEIGHT: '900',
  });
  // The program has to end first, as a running Firefox would go on writing to the folder that is
  // removed here.
  const end = async (): Promise<void> => {
    await firefox.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  };

  try {
    const ask = talk(Number(await firefox.says(/Marionette\s+INFO\s+Listening on port (\d+)/)));
    await ask('WebDriver:NewSession', {});
    return {
      send: (name, parameters) => ask(`WebDriver:${name}`, parameters),
      log: () => firefox.output,
      end,
    };
  } catch (error) {
    await end();
    throw error;
  }
}

/** Sends and receives messages. These are JSON texts with their length before them: "22:[0,1,"WebDriver:Back",{}]". */
function talk(port: number): (name: string, parameters: object) => Promise<unknown> {
  // The calls without an answer yet, by their number.
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  let received = Buffer.alloc(0);
  let count = 0;
  const socket = connect(port, '127.0.0.1');
  // Rejects what is still waiting, so that a test doesn't hang when the browser goes. An error is
  // followed by a close, but a promise that is already rejected ignores the second call.
  const fail = (error: Error): void => waiting.forEach(({ reject }) => reject(error));
  socket.on('error', fail).on('close', () => fail(new Error('Firefox has ended.')));
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    // A chunk may hold several messages or just a part of one, so this goes on until the rest is
    // incomplete. The rest stays in the buffer for the next chunk.
    for (;;) {
      const colon = received.indexOf(':');
      // The length counts bytes from after the colon. With "12:" in front, the colon is at 2 and
      // the message ends before 3 + 12 = 15.
      const end = colon + 1 + Number(received.subarray(0, colon));
      if (colon < 0 || received.length < end) return;
      answer(JSON.parse(received.subarray(colon + 1, end).toString()));
      received = received.subarray(end);
    }
  });

  type Answer = [type: 1, id: number, error: { error: string; message: string } | null, result: object | null];
  function answer(message: Answer | object): void {
    // the first message of Firefox, which is not an answer
    if (!Array.isArray(message)) return;
    const [, id, error, result] = message as Answer;
    const call = waiting.get(id);
    waiting.delete(id);
    if (error) call?.reject(new Error(`${error.error}: ${error.message}`));
    else call?.resolve(result && 'value' in result ? result.value : result);
  }

  return (name, parameters) =>
    new Promise((resolve, reject) => {
      waiting.set(++count, { resolve, reject });
      const message = JSON.stringify([0, count, name, parameters]);
      // The length must be in bytes, not characters: "é" counts as two.
      socket.write(`${Buffer.byteLength(message)}:${message}`);
    });
}

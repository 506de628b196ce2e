import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { env } from 'node:process';
import playwright from 'playwright-core/lib/coreBundle';

/** Playwright knows where each system has Chrome and Edge. Its "chromium" is the one that it installs itself. */
const CHANNELS = ['chrome', 'msedge', 'chromium'];

const isProgram = (file) => {
  try { accessSync(file, constants.X_OK); return true; } catch { return false; }
};

/**
 * The program of the browser for the tests, if there is one: `CHROME_BIN`, else the Chromium of a Linux system, else
 * one of the channels.
 *
 * @returns {string | undefined}
 */
export function findBrowser() {
  if (env.CHROME_BIN) return env.CHROME_BIN;
  const { registry } = playwright.registry;
  const onPath = env.PATH.split(delimiter).map((folder) => join(folder, 'chromium'));
  const channels = CHANNELS.map((name) => registry.findExecutable(name).executablePath());
  return [...onPath, ...channels].find((file) => file && isProgram(file));
}

import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { env } from 'node:process';
import playwright from 'playwright-core/lib/coreBundle';

/**
 * Names with which Playwright finds installed browsers: Chrome, Edge, and the Chromium that Playwright installs itself.
 */
const CHANNELS = ['chrome', 'msedge', 'chromium'];

const isProgram = (file) => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/**
 * Finds the browser for the tests: the one in `CHROME_BIN`, otherwise the Chromium of a Linux system, otherwise one of
 * the browsers that Playwright can find. Answers `undefined` if there is none.
 *
 * @returns {string | undefined}
 */
export function findBrowser() {
  if (env.CHROME_BIN) return env.CHROME_BIN;
  const { registry } = playwright.registry;
  const channels = CHANNELS.map((name) => registry.findExecutable(name).executablePath());
  return findOnPath('chromium') ?? channels.find((file) => file && isProgram(file));
}

/** @returns {string | undefined} */
export const findFirefox = () => findOnPath('firefox-esr') ?? findOnPath('firefox');

/**
 * Whether WebKit, the engine of iPhones, is installed in its Linux build, together with everything that the tests need
 * for it.
 */
export function hasWebKit() {
  const check = 'import gi; gi.require_version("Gtk", "3.0"); gi.require_version("WebKit2", "4.1")';
  return (
    !!findOnPath('WebKitWebDriver') && !!findOnPath('Xvfb') && spawnSync('/usr/bin/python3', ['-c', check]).status === 0
  );
}

/** @param {string} name */
function findOnPath(name) {
  return env.PATH.split(delimiter)
    .map((folder) => join(folder, name))
    .find(isProgram);
}

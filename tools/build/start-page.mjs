import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { environment } from '../environment.mjs';
import { toClassicScript } from './classic-script.mjs';
import { digestFolders, renameByContent, writeDigests } from './content-names.mjs';
import { writePacks } from './packs.mjs';

/** Settings of the school. The app also starts if this file is missing. */
const SETTINGS = 'assets/settings.js';

/**
 * Adds everything to the start page that changes with each build, so that the other files stay the same.
 *
 * @param scripts The scripts for the start, in their order.
 * @param imports The import map of the page.
 * @param workers The scripts of the workers. The service worker stores all files whose names are in the page.
 */
export async function completeStartPage(folder, { scripts, imports, workers }) {
  const page = path.join(folder, 'index.html');
  const html = readFileSync(page, 'utf8').replace(/[\w-]+\.css(?=")/, (name) => renameByContent(folder, name));
  const [tags, first] = /<script src="(polyfills-[^"]+)".*<\/script>/.exec(html);
  const firstScript = await toClassicScript(folder, readFileSync(path.join(folder, first), 'utf8'));
  rmSync(path.join(folder, first));

  const built = environment('production');
  const parts = Object.values(imports).map((name) => name.replace('./', ''));
  const files = {
    workers,
    folders: digestFolders(folder),
    digests: writeDigests(folder),
    packs: writePacks(folder, parts),
  };
  const additions = [
    ...[SETTINGS, ...scripts].map((script) => `<script src="${script}" defer></script>`),
    // This script opens the databases. It comes before the style sheet, as scripts after a style sheet have to wait for
    // it.
    `<script>${firstScript}var KESTRO_ENVIRONMENT=${toData(built)}</script>`,
    `<script type="importmap">${toData({ imports })}</script>`,
    `<script type="application/json" id="files">${toData(files)}</script>`,
  ];
  const completed = html
    .replace(/<title>.*<\/title>/, () => `<title>${toText(built.config.appname)}</title>`)
    .replace(/<link rel="modulepreload"[^>]*>/g, '')
    .replace(tags, '')
    .replace('<link rel="stylesheet"', (sheet) => additions.join('') + sheet);
  writeFileSync(page, allowOwnScripts(completed));
}

const toData = (value) => JSON.stringify(value).replaceAll('<', '\\u003c');
const toText = (text) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** Adds the hashes of all inline scripts to the page's content security policy. Browsers refuse to run any others. */
export function allowOwnScripts(html) {
  const policy = '; script-src ';
  if (html.split(policy).length !== 2) throw new Error('index.html has no policy for scripts');
  const hashes = [...html.matchAll(/<script(?: type="importmap")?>([^]*?)<\/script>/g)].map(
    ([, code]) => `'sha256-${createHash('sha256').update(code).digest('base64')}' `,
  );
  return html.replace(policy, policy + hashes.join(''));
}

import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { environment } from '../environment.mjs';
import { toClassicScript } from './classic-script.mjs';
import { digestFolders } from './content-names.mjs';

/** What a school sets for itself. The app starts without it as well. */
const SETTINGS = 'assets/settings.js';

/**
 * Completes the start page. It holds all that changes with each build, so that the other files stay as they are.
 *
 * @param scripts The scripts of the start, in their order.
 * @param imports Where the scripts find each other.
 * @param workers The other scripts: devices bring all that the page names.
 */
export async function completeStartPage(folder, { scripts, imports, workers }) {
  const page = path.join(folder, 'index.html');
  const html = readFileSync(page, 'utf8');
  const [tags, first] = /<script src="(polyfills-[^"]+)".*<\/script>/.exec(html);
  const firstScript = await toClassicScript(folder, readFileSync(path.join(folder, first), 'utf8'));
  rmSync(path.join(folder, first));

  const built = environment('production');
  const additions = [
    ...[SETTINGS, ...scripts].map((script) => `<script src="${script}" defer></script>`),
    // the databases begin to open here: before the style sheet, for which scripts wait that come after it
    `<script>${firstScript}var KESTRO_ENVIRONMENT=${toData(built)}</script>`,
    `<script type="importmap">${toData({ imports })}</script>`,
    `<script type="application/json" id="files">${toData({ workers, folders: digestFolders(folder) })}</script>`,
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

/** Names the inline scripts of the page in its policy, which lets no others run. */
export function allowOwnScripts(html) {
  const policy = '; script-src ';
  if (html.split(policy).length !== 2) throw new Error('index.html has no policy for scripts');
  const hashes = [...html.matchAll(/<script(?: type="importmap")?>([^]*?)<\/script>/g)].map(
    ([, code]) => `'sha256-${createHash('sha256').update(code).digest('base64')}' `,
  );
  return html.replace(policy, policy + hashes.join(''));
}

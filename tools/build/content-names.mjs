import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import path from 'node:path';

/**
 * A hash of eight capital letters and digits. Servers and the service worker recognise files that never change by such
 * a hash in their names.
 */
export function digest(content) {
  const number = BigInt(`0x${createHash('sha256').update(content).digest('hex')}`);
  return number.toString(36).toUpperCase().slice(-8);
}

/**
 * Renames scripts, so that their names contain a hash of their content. The scripts still import each other by their
 * old names. So if one script changes, the others keep their content and their names.
 *
 * @return The new names by the old ones, for the import map of the page.
 */
export function nameByContent(folder, names) {
  return Object.fromEntries(
    names.sort().map((name) => {
      const file = path.join(folder, name);
      const newName = `chunk-${digest(readFileSync(file))}.js`;
      renameSync(file, path.join(folder, newName));
      return [`./${name}`, `./${newName}`];
    }),
  );
}

/**
 * Hashes for the files whose names stay the same: one for each folder, down to the third level. The service worker only
 * loads such files again if the hash of their folder has changed (src/device/workers/app-files.ts).
 */
export function digestFolders(root) {
  const contents = {};
  const names = readdirSync(root, { recursive: true, encoding: 'utf8' }).map((name) => name.replaceAll(path.sep, '/'));
  for (const name of names.sort()) {
    const folder = name.split('/').slice(0, -1).slice(0, 3).join('/') || name;
    const isKept = folder !== name || name.endsWith('.wasm');
    if (!isKept || !statSync(path.join(root, name)).isFile()) continue;
    (contents[folder] ??= []).push(name, digest(readFileSync(path.join(root, name))));
  }
  return Object.fromEntries(Object.entries(contents).map(([folder, content]) => [folder, digest(content.join())]));
}

import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import path from 'node:path';

/** Eight capitals and digits, by which servers and devices know the names of files that never change. */
export function digest(content) {
  const number = BigInt(`0x${createHash('sha256').update(content).digest('hex')}`);
  return number.toString(36).toUpperCase().slice(-8);
}

/**
 * Gives scripts a digest of their own content as their name. They go on importing each other by their former names, so
 * that a change renames one file, and not all that lead to it.
 *
 * @return Where the former names lead, as the page's import map says it.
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
 * Digests of the files whose names stay the same, one for each folder up to the third level. Devices bring such a file
 * again only when that of its folder has changed (src/device/workers/app-files.ts).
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

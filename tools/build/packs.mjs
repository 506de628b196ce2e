import { readFileSync } from 'node:fs';
import path from 'node:path';
import { filesToKeep } from '../generate.mjs';
import { writeByContent } from './content-names.mjs';

/**
 * About how many characters a pack has. On a bad line, a device has to get a whole one between two interruptions, and
 * reads it at once.
 */
const SIZE = 700_000;

/**
 * Joins the small files that devices store into some packs. A new device gets the app with a few requests in place of
 * hundreds, each of which would have to wait for an answer (src/device/workers/packs.ts).
 *
 * @param scripts The scripts that a device doesn't already have from its first start.
 * @return The last file of each pack by the name of the pack.
 */
export function writePacks(folder, scripts) {
  const others = filesToKeep().filter((name) => /\.(?:js|css|svg)$/.test(name));
  return Object.fromEntries(
    [scripts, others]
      .flatMap((names) => join(folder, names))
      .map((files) => [writeByContent(folder, 'pack', files), Object.keys(files).at(-1)]),
  );
}

function join(folder, names) {
  const packs = [];
  let size = SIZE;
  for (const name of names) {
    if (size >= SIZE) {
      packs.push({});
      size = 0;
    }
    const text = readFileSync(path.join(folder, name), 'utf8');
    packs.at(-1)[name] = text;
    size += text.length;
  }
  return packs;
}

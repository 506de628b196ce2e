import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/**
 * A hash of eight capital letters and digits. Servers and the service worker recognise files that never change by such
 * a hash in their names. The service worker also computes it (src/device/workers/intact.ts), to find out whether it has
 * got all of a file.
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

/** Gives a file the hash of its content in the place of the one that it had from the builder. Answers its new name. */
export function renameByContent(folder, name) {
  const newName = name.replace(/[A-Z\d]{8}(?=\.\w+$)/, digest(readFileSync(path.join(folder, name))));
  renameSync(path.join(folder, name), path.join(folder, newName));
  return newName;
}

/**
 * Writes the hashes of all files whose names stay the same, except those that a school may change. Answers the name of
 * the list.
 */
export function writeDigests(folder) {
  const names = listKeptFiles(folder).filter((name) => !/^assets\/(?:lang\/|settings\.js)/.test(name));
  const digests = Object.fromEntries(names.map((name) => [name, digest(readFileSync(path.join(folder, name)))]));
  return writeByContent(folder, 'digests', digests);
}

/** Writes data to a new file, whose name has the hash of its content. Answers the name. */
export function writeByContent(folder, prefix, data) {
  const content = JSON.stringify(data);
  const name = `${prefix}.${digest(content)}.json`; // with a hyphen, it would look like a script
  writeFileSync(path.join(folder, name), content);
  return name;
}

/**
 * Hashes for the files whose names stay the same: one for each folder, down to the third level. The service worker only
 * loads such files again if the hash of their folder has changed (src/device/workers/app-version.ts).
 */
export function digestFolders(root) {
  const contents = {};
  for (const name of listKeptFiles(root)) {
    const folder = name.split('/').slice(0, -1).slice(0, 3).join('/') || name;
    (contents[folder] ??= []).push(name, digest(readFileSync(path.join(root, name))));
  }
  return Object.fromEntries(Object.entries(contents).map(([folder, content]) => [folder, digest(content.join())]));
}

/** All files that devices may store, and whose names stay the same. */
function listKeptFiles(root) {
  return readdirSync(root, { recursive: true, encoding: 'utf8' })
    .map((name) => name.replaceAll(path.sep, '/'))
    .filter((name) => /\/|\.wasm$/.test(name) && statSync(path.join(root, name)).isFile())
    .sort();
}

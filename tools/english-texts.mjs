// Collects the English texts of the app from the "lang.json" files of all features.
import fs from 'node:fs';
import path from 'node:path';

/**
 * @param {string} src
 * @returns {Record<string, string>}
 */
export function readEnglishTexts(src) {
  /** @type {Record<string, string>} */
  const all = {};
  for (const name of fs.readdirSync(src, { recursive: true, encoding: 'utf8' }).sort()) {
    if (path.basename(name) !== 'lang.json') continue;
    for (const [key, text] of Object.entries(JSON.parse(fs.readFileSync(path.join(src, name), 'utf8')))) {
      if (key in all) throw new Error(`${name}: "${key}" is already defined elsewhere`);
      all[key] = text;
    }
  }
  return all;
}

// `npm run texts`: what is wrong in the translations, and how much each language lacks. `npm run texts -- de` lists those texts.
import fs from 'node:fs';
import path from 'node:path';
import process, { argv } from 'node:process';
import { fileURLToPath } from 'node:url';
import { readEnglishTexts } from './english-texts.mjs';

/** The languages that are translated in full. The others have the words that are on every page. */
const COMPLETE = ['ar', 'de', 'es', 'fr', 'it', 'ja', 'nl', 'pl', 'pt-br', 'ru', 'tr', 'zh-cn'];
/** What tells the app about the language itself, and may be empty. */
const ABOUT_LANGUAGE = ['core.parentlanguage'];

const src = fileURLToPath(new URL('../src', import.meta.url)), folder = path.join(src, 'assets/lang');
const english = readEnglishTexts(src);
/** Texts that depend on a number have more forms under such keys, as many as the language needs. */
const FORM = /:(zero|one|two|few|many|other)$/;
const listed = argv[2];
const problems = [];

/** What a translation has to keep: places for values, and tags. */
const kept = (text) => [...text.matchAll(/\{\{\s*([^}]*?)\s*\}\}|<\/?[a-z][^>]*>|:num\b|\{\$[^}]*\}/gi)].map(([match, name]) => name ?? match).sort().join(' ');

for (const file of fs.readdirSync(folder).sort()) {
  const language = path.basename(file, '.json'), texts = JSON.parse(fs.readFileSync(path.join(folder, file), 'utf8'));
  for (const [key, text] of Object.entries(texts)) {
    const form = FORM.exec(key)?.[1];
    const original = english[key.replace(FORM, '')];
    if (original === undefined) problems.push(`${language}: nobody uses ${key}`);
    else if (!text.trim() && !ABOUT_LANGUAGE.includes(key) && original.trim()) problems.push(`${language}: ${key} is empty`);
    else if (form && !new Intl.PluralRules(language).resolvedOptions().pluralCategories.includes(form)) {
      problems.push(`${language}: ${key} is a form that the language doesn’t have`);
    } else if (kept(text) !== kept(original) && !(form && !kept(text))) { // "the other event" needs no number
      problems.push(`${language}: ${key} has other places or tags than “${original}”`);
    }
  }
  const missing = Object.keys(english).filter((key) => !(key in texts) && !FORM.test(key));
  if (listed === language) missing.forEach((key) => console.log(`${key}: ${english[key]}`));
  if (!listed && missing.length && COMPLETE.includes(language)) console.log(`${language} lacks ${missing.length} of ${Object.keys(english).length} texts`);
}

problems.forEach((problem) => console.error(problem));
process.exitCode = problems.length ? 1 : 0;

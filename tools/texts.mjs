// `npm run texts` lists mistakes in the translations and says how many texts are missing in each language. `npm run
// texts -- de` lists the missing texts of one language. People read these in English until somebody translates them, so
// nobody has to know all languages to add a text.
import fs from 'node:fs';
import path from 'node:path';
import process, { argv } from 'node:process';
import { fileURLToPath } from 'node:url';
import { readEnglishTexts } from './english-texts.mjs';

/** Texts with information about the language itself. They may be empty. */
const ABOUT_LANGUAGE = ['core.parentlanguage', 'core.countrynames'];

const src = fileURLToPath(new URL('../src', import.meta.url)),
  folder = path.join(src, 'assets/lang');
const english = readEnglishTexts(src);
/** Ending of the keys for plural forms. Each language has as many forms as it needs. */
const FORM = /:(zero|one|two|few|many|other)$/;
const listed = argv[2];
const problems = [];
/** The languages by the number of texts that are missing in them. */
const lacking = {};

/** The parts that a translation must have as well: placeholders and HTML tags. */
const kept = (text) =>
  [...text.matchAll(/\{\{\s*([^}]*?)\s*\}\}|<\/?[a-z][^>]*>|:num\b|\{\$[^}]*\}/gi)]
    .map(([match, name]) => name ?? match)
    .sort()
    .join(' ');

for (const file of fs.readdirSync(folder).sort()) {
  const language = path.basename(file, '.json'),
    texts = JSON.parse(fs.readFileSync(path.join(folder, file), 'utf8'));
  for (const [key, text] of Object.entries(texts)) {
    const form = FORM.exec(key)?.[1];
    const original = english[key.replace(FORM, '')];
    if (original === undefined) problems.push(`${language}: nobody uses ${key}`);
    else if (!text.trim() && !ABOUT_LANGUAGE.includes(key) && original.trim())
      problems.push(`${language}: ${key} is empty`);
    else if (form && !new Intl.PluralRules([language, 'en']).resolvedOptions().pluralCategories.includes(form)) {
      problems.push(`${language}: ${key} is a form that the language doesn’t have`);
    } else if (kept(text) !== kept(original) && !(form && !kept(text))) {
      // some forms don't contain the number, such as "the other event"
      problems.push(`${language}: ${key} has other places or tags than “${original}”`);
    }
  }
  const missing = Object.keys(english).filter(
    (key) => !(key in texts) && !FORM.test(key) && !ABOUT_LANGUAGE.includes(key),
  );
  if (listed === language) missing.forEach((key) => console.log(`${key}: ${english[key]}`));
  // the others take what they lack from the language that they are a form of
  const isComplete = !texts['core.parentlanguage'] && !language.startsWith('en-');
  if (!listed && missing.length && isComplete) (lacking[missing.length] ??= []).push(language);
}

for (const [count, languages] of Object.entries(lacking))
  console.log(`Missing in ${languages.join(', ')}: ${count} of ${Object.keys(english).length} texts`);

problems.forEach((problem) => console.error(problem));
process.exitCode = problems.length ? 1 : 0;

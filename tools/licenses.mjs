import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { CONTAINED } from './licenses/contained.mjs';

const texts = fileURLToPath(new URL('licenses', import.meta.url));
/** What `generate.mjs` copies into the app of packages that are else tools of developers. */
const COPIED = ['node_modules/@fortawesome/fontawesome-free'];
/** Licences that have to come along, whatever the package itself holds. */
const REQUIRED = { 'GPL-3.0': ['GPL-3.0'], 'LGPL-3.0': ['LGPL-3.0', 'GPL-3.0'] };

/**
 * The packages that the app consists of, with the texts of their licences. The lock file says which of the installed ones these are.
 *
 * @param {string} root Folder of the project.
 */
export function listLicenses(root) {
  const { packages } = JSON.parse(fs.readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  const shipped = Object.entries(packages).filter(([folder, { dev, optional }]) => folder && !optional && (!dev || COPIED.includes(folder)));

  return Object.fromEntries(shipped.sort(([one], [other]) => one.localeCompare(other)).flatMap(([folder]) => {
    const location = path.join(root, folder), info = JSON.parse(fs.readFileSync(path.join(location, 'package.json'), 'utf8'));
    const contained = (CONTAINED[info.name] ?? []).map((work) => [`${work.name}@in ${info.name} ${info.version}`, describeContained(work, location)]);
    return [[`${info.name}@${info.version}`, describe(info, location)], ...contained];
  }));
}

function describeContained({ license, publisher, url, text }, folder) {
  const file = [folder, texts].map((place) => path.join(place, text)).find((name) => fs.existsSync(name));
  return { licenses: [license], repository: url, publisher, licenseText: withRequired(fs.readFileSync(file, 'utf8').trim(), license) };
}

function withRequired(text, license) {
  const [, required = []] = Object.entries(REQUIRED).find(([name]) => String(license).startsWith(name)) ?? [];
  return [text, ...required.map((name) => fs.readFileSync(path.join(texts, `${name}.txt`), 'utf8').trimEnd())].filter(Boolean).join('\n\n');
}

function describe({ license, licenses = license, author, repository, homepage }, folder) {
  const { name, email, url } = typeof author === 'string' ? readPerson(author) : author ?? {};
  return {
    licenses: [licenses].flat().map((entry) => entry?.type ?? entry),
    repository: toUrl(repository?.url ?? repository),
    publisher: name,
    email,
    url: toUrl(url ?? homepage),
    licenseText: withRequired(readText(folder), [licenses].flat()[0]) || undefined,
  };
}

/** @param {string} author As "Ada Marsh <ada@school.example> (https://school.example)". */
function readPerson(author) {
  return /^(?<name>[^<(]*[^<( ])? *(?:<(?<email>.*?)>)? *(?:\((?<url>.*?)\))?/.exec(author)?.groups ?? {};
}

/** Packages write the address of their repository in many ways. */
function toUrl(repository) {
  if (!repository) return undefined;
  const address = repository.replace(/^git\+/, '').replace(/^(?:git|ssh):\/\/(?:git@)?/, 'https://').replace(/\.git$/, '');
  return /^https?:/.test(address) ? address : undefined;
}

function readText(folder) {
  const name = fs.readdirSync(folder).find((file) => /^(?:licen[cs]e|copying)\b/i.test(file) && fs.statSync(path.join(folder, file)).isFile());
  return name && fs.readFileSync(path.join(folder, name), 'utf8').trim();
}

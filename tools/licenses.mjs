import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { CONTAINED } from './licenses/contained.mjs';

const texts = fileURLToPath(new URL('licenses', import.meta.url));
/** Packages that are only installed for development, but from which `generate.mjs` copies files into the app. */
const COPIED = ['node_modules/@fortawesome/fontawesome-free'];
/** Texts that must be included for a licence, even if the package doesn't contain them. */
const REQUIRED = { 'GPL-3.0': ['GPL-3.0'], 'LGPL-3.0': ['LGPL-3.0', 'GPL-3.0'] };

/**
 * Lists the packages that are part of the app, with the texts of their licences. The lock file tells which of the
 * installed packages these are.
 *
 * @param {string} root Folder of the project.
 */
export function listLicenses(root) {
  const { packages } = JSON.parse(fs.readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  const shipped = Object.entries(packages).filter(
    ([folder, { dev, optional }]) => folder && !optional && (!dev || COPIED.includes(folder)),
  );

  return Object.fromEntries(
    shipped
      .sort(([one], [other]) => one.localeCompare(other))
      .flatMap(([folder]) => {
        const location = path.join(root, folder),
          info = JSON.parse(fs.readFileSync(path.join(location, 'package.json'), 'utf8'));
        const contained = (CONTAINED[info.name] ?? []).map((work) => [
          `${work.name}@in ${info.name} ${info.version}`,
          describeContained(work, location),
        ]);
        return [[`${info.name}@${info.version}`, describe(info, location)], ...contained];
      }),
  );
}

function describeContained({ license, publisher, url, text }, folder) {
  const file = [folder, texts].map((place) => path.join(place, text)).find((name) => fs.existsSync(name));
  return {
    licenses: [license],
    repository: url,
    publisher,
    licenseText: withRequired(fs.readFileSync(file, 'utf8').trim(), license),
  };
}

function withRequired(text, license) {
  const [, required = []] = Object.entries(REQUIRED).find(([name]) => String(license).startsWith(name)) ?? [];
  return [text, ...required.map((name) => fs.readFileSync(path.join(texts, `${name}.txt`), 'utf8').trimEnd())]
    .filter(Boolean)
    .join('\n\n');
}

function describe({ license, licenses = license, author, repository, homepage }, folder) {
  const { name, email, url } = typeof author === 'string' ? readPerson(author) : (author ?? {});
  return {
    licenses: [licenses].flat().map((entry) => entry?.type ?? entry),
    repository: toUrl(repository?.url ?? repository),
    publisher: name,
    email,
    url: toUrl(url ?? homepage),
    licenseText: withRequired(readText(folder), [licenses].flat()[0]) || undefined,
  };
}

/** @param {string} author Text such as "Ada Marsh <ada@school.example> (https://school.example)". */
function readPerson(author) {
  return /^(?<name>[^<(]*[^<( ])? *(?:<(?<email>.*?)>)? *(?:\((?<url>.*?)\))?/.exec(author)?.groups ?? {};
}

/** The address of a package's repository. Packages write it in different forms. */
function toUrl(repository) {
  if (!repository) return undefined;
  const address = repository
    .replace(/^git\+/, '')
    .replace(/^(?:git|ssh):\/\/(?:git@)?/, 'https://')
    .replace(/\.git$/, '');
  return /^https?:/.test(address) ? address : undefined;
}

function readText(folder) {
  const name = fs
    .readdirSync(folder)
    .find((file) => /^(?:licen[cs]e|copying)\b/i.test(file) && fs.statSync(path.join(folder, file)).isFile());
  return name && fs.readFileSync(path.join(folder, name), 'utf8').trim();
}

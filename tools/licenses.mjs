import fs from 'node:fs';
import path from 'node:path';

/** What `generate.mjs` copies into the app of packages that are else tools of developers. */
const COPIED = ['node_modules/@fortawesome/fontawesome-free'];

/**
 * The packages that the app consists of, with the texts of their licences. The lock file says which of the installed ones these are.
 *
 * @param {string} root Folder of the project.
 */
export function listLicenses(root) {
  const { packages } = JSON.parse(fs.readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  const shipped = Object.entries(packages).filter(([folder, { dev, optional }]) => folder && !optional && (!dev || COPIED.includes(folder)));

  return Object.fromEntries(shipped.sort(([one], [other]) => one.localeCompare(other)).map(([folder]) => {
    const info = JSON.parse(fs.readFileSync(path.join(root, folder, 'package.json'), 'utf8'));
    return [`${info.name}@${info.version}`, describe(info, path.join(root, folder))];
  }));
}

function describe({ license, licenses = license, author, repository, homepage }, folder) {
  const { name, email, url } = typeof author === 'string' ? readPerson(author) : author ?? {};
  return {
    licenses: [licenses].flat().map((entry) => entry?.type ?? entry),
    repository: toUrl(repository?.url ?? repository),
    publisher: name,
    email,
    url: toUrl(url ?? homepage),
    licenseText: readText(folder),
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

import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { rolldown } from 'rolldown';
import { findStartFiles, withImports } from '../start-size.mjs';
import { toClassicScript, toStandIn } from './classic-script.mjs';
import { functionNameRemover } from './function-names.mjs';

/** The source whose `import()`s bring the first pages of people who are logged in. */
const FIRST_PAGES = 'src/app/first-pages.ts';

/** Elements that almost every page has. The framework fetches the file of each when it meets the first one. */
const ELEMENTS = /@ionic\/core\/dist\/esm\/ion-(app|avatar|back-button|backdrop|button|card|input|item|loading|refresher|ripple-effect|select|spinner|tab-bar)(_\d+)?\.entry\.js$/;

/** The scripts of the start, in their order: browsers compile them side by side. Each leaves what others import of it under its name. */
const PARTS = ['kestroBase', 'kestroStart'];

/** Which of the built files every start needs, up to the first page. */
function findFirstFiles({ inputs, outputs }) {
  const firstPages = inputs[FIRST_PAGES].imports.filter(({ kind }) => kind === 'dynamic-import').map((file) => file.path);
  const isFirst = ({ entryPoint, inputs: sources }) => firstPages.includes(entryPoint) || Object.keys(sources).some((file) => ELEMENTS.test(file));
  return withImports(outputs, [...findStartFiles({ outputs }), ...Object.keys(outputs).filter((name) => isFirst(outputs[name]))]);
}

/** Those of the files that need none of the others, up to half of all bytes. */
function findBase(outputs, names) {
  const ordered = new Set();
  const add = (name) => {
    if (ordered.has(name)) return;
    withImports(outputs, [name]).filter((other) => other !== name).forEach(add);
    ordered.add(name);
  };
  names.forEach(add);
  let bytes = names.reduce((sum, name) => sum + outputs[name].bytes, 0) / 2;
  return [...ordered].filter((name) => (bytes -= outputs[name].bytes) > 0);
}

/**
 * Joins the scripts of the start. The bundler makes a file of whatever two pages share, which were almost two hundred of them, and each
 * costs some milliseconds, also on the device.
 *
 * @param folder Where the built app is.
 * @param metafile What the bundler tells of the build.
 */
export async function joinScripts(folder, metafile) {
  const built = Object.keys(metafile.outputs).map((name) => path.basename(name));
  const firstFiles = findFirstFiles(metafile);
  const [base, first] = [findBase(metafile.outputs, firstFiles), firstFiles].map((names) => names.map((name) => path.basename(name)));
  const main = first[0];
  const joined = [];
  const read = (name) => readFileSync(path.join(folder, name), 'utf8');
  const withoutFunctionNames = functionNameRemover(Object.fromEntries(first.map((name) => [name, read(name)])));
  const bundle = await rolldown({
    input: { main },
    preserveEntrySignatures: false,
    plugins: [{
      name: 'built-scripts',
      resolveId: (source) => (built.includes(path.basename(source)) ? path.basename(source) : { id: source, external: true }),
      load(id) {
        joined.push(id);
        return first.includes(id) ? withoutFunctionNames(id) : read(id);
      },
    }],
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false, codegen: true },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: 'chunk-[hash].js',
    hashCharacters: 'base36',
    codeSplitting: { groups: [base, first].map((names, i) => ({ name: PARTS[i], test: (id) => names.includes(id), priority: PARTS.length - i })) },
  });
  await bundle.close();
  for (const name of joined) rmSync(path.join(folder, name));

  // the names look as the bundler's, by which the device knows what never changes
  const rename = (text) => text.replace(/\b(main|chunk)-([a-z\d]{8})\.js\b/g, (_, name, hash) => `${name}-${hash.toUpperCase()}.js`);
  const write = (name, code) => writeFileSync(path.join(folder, name), code);
  for (const { fileName, code } of output) write(rename(fileName), rename(code));
  rmSync(path.join(folder, rename(output.find(({ isEntry }) => isEntry).fileName))); // it only loads the start's script

  const scripts = [];
  for (const part of PARTS) {
    const { fileName, code } = output.find(({ name }) => name === part);
    const standIn = rename(fileName);
    const script = standIn.replace('chunk', 'main');
    write(script, await toClassicScript(folder, rename(code), part));
    write(standIn, toStandIn(code, part));
    scripts.push(script);
  }
  await addToPage(folder, scripts);
}

/**
 * The small script that comes first, and starts the databases, is in the page itself. It stands before the style sheet, for which scripts
 * wait that come after it.
 */
async function addToPage(folder, scripts) {
  const page = path.join(folder, 'index.html');
  const html = readFileSync(page, 'utf8');
  const [tags, first] = /<script src="(polyfills-[^"]+)".*<\/script>/.exec(html);
  const code = await toClassicScript(folder, readFileSync(path.join(folder, first), 'utf8'));
  rmSync(path.join(folder, first));
  writeFileSync(page, allowOwnScripts(html.replace(/<link rel="modulepreload"[^>]*>/g, '').replace(tags, '')
    .replace('<link rel="stylesheet"', (sheet) => (
      `${scripts.map((script) => `<script src="${script}" defer></script>`).join('')}<script>${code}</script>${sheet}`
    ))));
}

/** Names the inline scripts of the page in its policy, which lets no others run. */
function allowOwnScripts(html) {
  const policy = '; script-src ';
  if (html.split(policy).length !== 2) throw new Error('index.html has no policy for scripts');
  const hashes = [...html.matchAll(/<script>([^]*?)<\/script>/g)]
    .map(([, code]) => `'sha256-${createHash('sha256').update(code).digest('base64')}' `);
  return html.replace(policy, policy + hashes.join(''));
}

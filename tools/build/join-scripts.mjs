import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { rolldown } from 'rolldown';
import { findStartFiles, withImports } from '../start-size.mjs';
import { shortenNames, toClassicScript, toStandIn } from './classic-script.mjs';
import { digest, nameByContent } from './content-names.mjs';
import { functionNameRemover } from './function-names.mjs';

/** The source whose `import()`s bring the first pages of people who are logged in. */
const FIRST_PAGES = 'src/app/first-pages.ts';

/** Elements that almost every page has. The framework fetches the file of each when it meets the first one. */
const ELEMENTS =
  /@ionic\/core\/dist\/esm\/ion-(app|avatar|back-button|backdrop|button|card|input|item|loading|refresher|ripple-effect|select|spinner|tab-bar)(_\d+)?\.entry\.js$/;

/** The scripts of the start, in their order: browsers compile them side by side. Each leaves what others import of it under its name. */
const PARTS = ['kestroBase', 'kestroStart'];

/**
 * What the bundler tells of its output, with names and an order that stay the same from build to build: it names files
 * by digests of their content, and sorts them by these. Here, the name is a digest of where the content comes from.
 */
function nameBySources(outputs) {
  const names = {};
  for (const [file, { entryPoint = '', inputs, exports }] of Object.entries(outputs)) {
    const sources = Object.keys(inputs).sort();
    const origin = [entryPoint, ...(sources.length ? sources : exports)].join(); // the bundler's own helpers have no source
    let name = digest(origin);
    while (Object.values(names).includes(name)) name = digest(name); // there are empty ones
    names[file] = name;
  }
  const named = Object.entries(outputs).map(([file, output]) => {
    const imports = output.imports.filter((used) => names[used.path]).map((used) => ({ ...used, path: names[used.path] }));
    return [names[file], { ...output, file: path.basename(file), imports: imports.sort((one, other) => compare(one.path, other.path)) }];
  });
  return Object.fromEntries(named.sort(([one], [other]) => compare(one, other)));
}

const compare = (one, other) => (one < other ? -1 : 1);

/** Which of the built files every start needs, up to the first page. */
function findFirstFiles(inputs, outputs) {
  const firstPages = inputs[FIRST_PAGES].imports.filter(({ kind }) => kind === 'dynamic-import').map((file) => file.path);
  const isFirst = ({ entryPoint, inputs: sources }) =>
    firstPages.includes(entryPoint) || Object.keys(sources).some((file) => ELEMENTS.test(file));
  return withImports(outputs, [...findStartFiles({ outputs }), ...Object.keys(outputs).filter((name) => isFirst(outputs[name]))]);
}

/** Those of the files that need none of the others, up to half of all bytes. */
function findBase(outputs, names) {
  const ordered = new Set();
  const add = (name) => {
    if (ordered.has(name)) return;
    withImports(outputs, [name])
      .filter((other) => other !== name)
      .forEach(add);
    ordered.add(name);
  };
  names.forEach(add);
  let bytes = names.reduce((sum, name) => sum + outputs[name].bytes, 0) / 2;
  return [...ordered].filter((name) => (bytes -= outputs[name].bytes) > 0);
}

/** The scripts of workers, which were bundled for themselves, with all that these load. */
function findWorkers(outputs) {
  const files = new Set(Object.keys(outputs).filter((file) => path.basename(file).startsWith('worker-')));
  for (const file of files) outputs[file].imports.forEach((used) => files.add(used.path)); // grows on the way
  return [...files];
}

/** Puts the imports of a script, which are what it begins with, into the order of these names. */
function sortImports(code, nameOf) {
  const [start] = /^(?:import[^;(]*;)*/.exec(code);
  const place = (line) => nameOf(/"(.+)"/.exec(line)[1]);
  const sorted = (start.match(/[^;]+;/g) ?? []).sort((one, other) => compare(place(one), place(other)));
  return sorted.join('') + code.slice(start.length);
}

/**
 * Joins the scripts of the start. The bundler makes a file of whatever two pages share, which were almost two hundred
 * of them, and each costs some milliseconds, also on the device.
 *
 * @param folder Where the built app is.
 * @param metafile What the bundler tells of the build.
 * @return The scripts of the start in their order, where the page finds what they import, and the workers' scripts.
 */
export async function joinScripts(folder, metafile) {
  const workers = findWorkers(metafile.outputs);
  const others = Object.entries(metafile.outputs).filter(([file]) => !workers.includes(file));
  const outputs = nameBySources(Object.fromEntries(others));
  const names = Object.fromEntries(Object.entries(outputs).map(([name, { file }]) => [file, name]));
  const nameOf = (address) => names[path.basename(address)];
  const first = findFirstFiles(metafile.inputs, outputs);
  const base = findBase(outputs, first);
  const read = (name) => readFileSync(path.join(folder, outputs[name].file), 'utf8');
  const write = (file, code) => writeFileSync(path.join(folder, file), code);
  const withoutFunctionNames = functionNameRemover(Object.fromEntries(first.map((name) => [outputs[name].file, read(name)])));
  const bundle = await rolldown({
    input: { main: first[0] },
    preserveEntrySignatures: false,
    plugins: [
      {
        name: 'built-scripts',
        resolveId: (source) => (outputs[source] ? source : nameOf(source) ?? { id: source, external: true }),
        load: (name) => sortImports(first.includes(name) ? withoutFunctionNames(outputs[name].file) : read(name), nameOf),
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: true, compress: false, codegen: true },
    minifyInternalExports: false,
    entryFileNames: 'main.js',
    chunkFileNames: ({ name, moduleIds, facadeModuleId }) => (
      `${PARTS.includes(name) ? name : digest([facadeModuleId ?? '', ...moduleIds.toSorted()].join())}.js`
    ),
    codeSplitting: {
      groups: [base, first].map((part, i) => ({ name: PARTS[i], test: (name) => part.includes(name), priority: PARTS.length - i })),
    },
  });
  await bundle.close();
  for (const { file } of Object.values(outputs)) if (file.endsWith('.js')) rmSync(path.join(folder, file));
  for (const file of workers) write(file, await shortenNames(readFileSync(path.join(folder, file), 'utf8')));

  const chunks = output.filter(({ isEntry }) => !isEntry); // the entry only loads the start's script
  for (const { fileName, code } of chunks) write(fileName, code);
  const scripts = [];
  for (const part of PARTS) {
    const { fileName, code } = chunks.find(({ name }) => name === part);
    const script = await toClassicScript(folder, code, part);
    scripts.push(`main-${digest(script)}.js`);
    write(scripts.at(-1), script);
    write(fileName, toStandIn(code, part));
  }
  return {
    scripts,
    imports: nameByContent(folder, chunks.map(({ fileName }) => fileName)),
    workers,
  };
}

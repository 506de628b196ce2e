import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { rolldown } from 'rolldown';
import { findStartFiles, withImports } from '../start-size.mjs';
import { toClassicScript, toOneScript, toStandIn } from './classic-script.mjs';
import { digest, nameByContent, renameByContent } from './content-names.mjs';
import { functionNameRemover } from './function-names.mjs';

/** The file that imports the first pages for users who are logged in. */
const FIRST_PAGES = 'src/app/first-pages.ts';

/** Ionic components that almost every page needs. Ionic would load each of their files only when a page uses it. */
const ELEMENTS =
  /@ionic\/core\/dist\/esm\/ion-(app|avatar|back-button|backdrop|button|card|input|item|loading|refresher|ripple-effect|select|spinner|tab-bar)(_\d+)?\.entry\.js$/;

/**
 * The scripts for the start of the app, in their order. There are two, as browsers can compile them at the same time.
 * Each sets a global variable of this name, with everything that other scripts import from it.
 */
const PARTS = ['kestroBase', 'kestroStart'];

/**
 * Has browsers compile all functions of a script at once. They then keep also those that run only after the script itself,
 * and need not compile them at each start.
 */
const COMPILE_ALL = '//# allFunctionsCalledOnLoad\n';

/**
 * Gives the built files names and an order that only change when their source files do. esbuild uses hashes of the
 * content for both, so they would change with each edit.
 */
function nameBySources(outputs) {
  const names = {};
  for (const [file, { entryPoint = '', inputs, exports }] of Object.entries(outputs)) {
    const sources = Object.keys(inputs).sort();
    // files with helper functions of esbuild have no source files
    const origin = [entryPoint, ...(sources.length ? sources : exports)].join();
    let name = digest(origin);
    // two files can have the same origin if they are empty
    while (Object.values(names).includes(name)) name = digest(name);
    names[file] = name;
  }
  const named = Object.entries(outputs).map(([file, output]) => {
    const imports = output.imports
      .filter((used) => names[used.path])
      .map((used) => ({ ...used, path: names[used.path] }));
    return [
      names[file],
      { ...output, file: path.basename(file), imports: imports.sort((one, other) => compare(one.path, other.path)) },
    ];
  });
  return Object.fromEntries(named.sort(([one], [other]) => compare(one, other)));
}

const compare = (one, other) => (one < other ? -1 : 1);

/** Finds all built files that are needed at the start, up to the first page. */
function findFirstFiles(inputs, outputs) {
  const firstPages = inputs[FIRST_PAGES].imports
    .filter(({ kind }) => kind === 'dynamic-import')
    .map((file) => file.path);
  const isFirst = ({ entryPoint, inputs: sources }) =>
    firstPages.includes(entryPoint) || Object.keys(sources).some((file) => ELEMENTS.test(file));
  return withImports(outputs, [
    ...findStartFiles({ outputs }),
    ...Object.keys(outputs).filter((name) => isFirst(outputs[name])),
  ]);
}

/** Chooses files for the first script: those that need none of the others, up to half of the total size. */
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

/** Finds the scripts of the workers and all files that they load. They are built separately. */
function findWorkers(outputs) {
  const files = new Set(Object.keys(outputs).filter(isWorker));
  // the loop also visits the files that it adds
  for (const file of files) outputs[file].imports.forEach((used) => files.add(used.path));
  return [...files];
}

const isWorker = (file) => path.basename(file).startsWith('worker-');

/**
 * Makes one script of each worker and the files that it loads, as browsers only start that script without asking the
 * service worker (src/device/workers/start-routes.ts). Names it by its content. All scripts that load it get the new name.
 *
 * @return The new names.
 */
async function finishWorkers(folder, files) {
  const scripts = await Promise.all(
    files.filter(isWorker).map(async (file) => [file, await toOneScript(folder, file)]),
  );
  for (const file of files) if (!isWorker(file)) rmSync(path.join(folder, file));
  const code = (name) => readFileSync(path.join(folder, name), 'utf8');
  return scripts.map(([file, script]) => {
    writeFileSync(path.join(folder, file), script);
    const name = renameByContent(folder, file);
    for (const other of readdirSync(folder).filter((script) => script.endsWith('.js')))
      if (code(other).includes(file)) writeFileSync(path.join(folder, other), code(other).replaceAll(file, name));
    return name;
  });
}

/** Sorts the imports at the start of a script. */
function sortImports(code, nameOf) {
  const [start] = /^(?:import[^;(]*;)*/.exec(code);
  const place = (line) => nameOf(/"(.+)"/.exec(line)[1]);
  const sorted = (start.match(/[^;]+;/g) ?? []).sort((one, other) => compare(place(one), place(other)));
  return sorted.join('') + code.slice(start.length);
}

/** Has a script load others with a function that tries again if that fails (src/device/missing-scripts.ts). */
const importAgain = (code) => code.replace(/\bimport(?=\((["`])\.\/\w+\.js\1\))/g, 'kestroImport');

/**
 * Combines the scripts that are needed at the start. esbuild creates a separate file for everything that two pages
 * share. These were almost two hundred files, and loading each takes some milliseconds, even from the device.
 *
 * @param folder Folder of the built app.
 * @param metafile Information about the build from esbuild.
 * @return The scripts for the start in their order, the import map for the page, and the scripts of the workers.
 */
export async function joinScripts(folder, metafile) {
  const workerFiles = findWorkers(metafile.outputs);
  const others = Object.entries(metafile.outputs).filter(([file]) => !workerFiles.includes(file));
  const workers = await finishWorkers(folder, workerFiles);
  const outputs = nameBySources(Object.fromEntries(others));
  const names = Object.fromEntries(Object.entries(outputs).map(([name, { file }]) => [file, name]));
  const nameOf = (address) => names[path.basename(address)];
  const first = findFirstFiles(metafile.inputs, outputs);
  const base = findBase(outputs, first);
  const read = (name) => readFileSync(path.join(folder, outputs[name].file), 'utf8');
  const write = (file, code) => writeFileSync(path.join(folder, file), code);
  const withoutFunctionNames = functionNameRemover(
    Object.fromEntries(first.map((name) => [outputs[name].file, read(name)])),
  );
  const bundle = await rolldown({
    input: { main: first[0] },
    preserveEntrySignatures: false,
    plugins: [
      {
        name: 'built-scripts',
        resolveId: (source) => (outputs[source] ? source : (nameOf(source) ?? { id: source, external: true })),
        load: (name) =>
          sortImports(first.includes(name) ? withoutFunctionNames(outputs[name].file) : read(name), nameOf),
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: true, compress: false, codegen: true },
    minifyInternalExports: false,
    entryFileNames: 'main.js',
    chunkFileNames: ({ name, moduleIds, facadeModuleId }) =>
      `${PARTS.includes(name) ? name : digest([facadeModuleId ?? '', ...moduleIds.toSorted()].join())}.js`,
    codeSplitting: {
      groups: [base, first].map((part, i) => ({
        name: PARTS[i],
        test: (name) => part.includes(name),
        priority: PARTS.length - i,
      })),
    },
  });
  await bundle.close();
  for (const { file } of Object.values(outputs)) if (file.endsWith('.js')) rmSync(path.join(folder, file));

  // the entry file only loads the script for the start, which the page does itself
  const chunks = output
    .filter(({ isEntry }) => !isEntry)
    .map(({ fileName, name, code }) => ({ fileName, name, code: importAgain(code) }));
  for (const { fileName, code } of chunks) write(fileName, code);
  const scripts = [];
  for (const part of PARTS) {
    const { fileName, code } = chunks.find(({ name }) => name === part);
    const script = COMPILE_ALL + (await toClassicScript(folder, code, part));
    scripts.push(`main-${digest(script)}.js`);
    write(scripts.at(-1), script);
    write(fileName, toStandIn(code, part));
  }
  return {
    scripts,
    imports: nameByContent(
      folder,
      chunks.map(({ fileName }) => fileName),
    ),
    workers,
  };
}

import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { rolldown } from 'rolldown';
import { findStartFiles, withImports } from '../start-size.mjs';
import { toClassicScript, toStandIn } from './classic-script.mjs';
import { digest, nameByContent } from './content-names.mjs';
import { functionNameRemover } from './function-names.mjs';

/** The source whose `import()`s bring the first pages of people who are logged in. */
const FIRST_PAGES = 'src/app/first-pages.ts';

/** Elements that almost every page has. The framework fetches the file of each when it meets the first one. */
const ELEMENTS =
  /@ionic\/core\/dist\/esm\/ion-(app|avatar|back-button|backdrop|button|card|input|item|loading|refresher|ripple-effect|select|spinner|tab-bar)(_\d+)?\.entry\.js$/;

/** The scripts of the start, in their order: browsers compile them side by side. Each leaves what others import of it under its name. */
const PARTS = ['kestroBase', 'kestroStart'];

/** Which of the built files every start needs, up to the first page. */
function findFirstFiles({ inputs, outputs }) {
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

/**
 * Names a script after the sources that it is made of: the name stays when their content changes, so that those who
 * import it stay as they are, too.
 */
function nameBySources(outputs, { name, moduleIds, facadeModuleId }) {
  if (PARTS.includes(name)) return `${name}.js`;
  const sources = [...new Set([...moduleIds, facadeModuleId])]
    .filter((id) => outputs[id])
    .flatMap((id) => [outputs[id].entryPoint ?? '', ...Object.keys(outputs[id].inputs)]);
  return `${digest(sources.sort().join())}.js`;
}

/**
 * Joins the scripts of the start. The bundler makes a file of whatever two pages share, which were almost two hundred
 * of them, and each costs some milliseconds, also on the device.
 *
 * @param folder Where the built app is.
 * @param metafile What the bundler tells of the build.
 * @return The scripts of the start in their order, and where the page finds what they import.
 */
export async function joinScripts(folder, metafile) {
  const outputs = Object.fromEntries(Object.entries(metafile.outputs).map(([name, output]) => [path.basename(name), output]));
  const firstFiles = findFirstFiles(metafile);
  const [base, first] = [findBase(metafile.outputs, firstFiles), firstFiles].map((names) => names.map((name) => path.basename(name)));
  const main = first[0];
  const joined = [];
  const read = (name) => readFileSync(path.join(folder, name), 'utf8');
  const write = (name, code) => writeFileSync(path.join(folder, name), code);
  const withoutFunctionNames = functionNameRemover(Object.fromEntries(first.map((name) => [name, read(name)])));
  const bundle = await rolldown({
    input: { main },
    preserveEntrySignatures: false,
    plugins: [
      {
        name: 'built-scripts',
        resolveId: (source) => (outputs[path.basename(source)] ? path.basename(source) : { id: source, external: true }),
        load(id) {
          joined.push(id);
          return first.includes(id) ? withoutFunctionNames(id) : read(id);
        },
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false, codegen: true },
    entryFileNames: 'main.js',
    chunkFileNames: (chunk) => nameBySources(outputs, chunk),
    codeSplitting: {
      groups: [base, first].map((names, i) => ({ name: PARTS[i], test: (id) => names.includes(id), priority: PARTS.length - i })),
    },
  });
  await bundle.close();
  for (const name of joined) rmSync(path.join(folder, name));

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
  return { scripts, imports: nameByContent(folder, chunks.map(({ fileName }) => fileName)) };
}

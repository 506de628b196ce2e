import path from 'node:path';
import { build } from 'esbuild';
import { analyze } from 'eslint-scope';
import { parseAst } from 'rolldown/parseAst';

/**
 * Converts a module into a classic script. Browsers run classic scripts earlier, and they keep the compiled code for
 * the next start, which they don't do for modules. Compiling would take a quarter of the start.
 *
 * @param folder Folder of the module and its imports.
 * @param code Code of the module.
 * @param globalName Name of the global variable that gets the exports of the module.
 */
export async function toClassicScript(folder, code, globalName) {
  const { outputFiles } = await build({
    stdin: { contents: globalName ? withGlobalExports(code, globalName) : code, resolveDir: folder },
    bundle: true,
    write: false,
    format: 'iife',
    target: 'es2022',
    minify: true,
    charset: 'ascii', // browsers read and keep scripts with other characters at twice the size
    legalComments: 'none',
    banner: { js: '"use strict";' },
    define: { 'import.meta.url': 'document.baseURI' },
    plugins: [
      {
        name: 'later-scripts',
        setup({ onResolve }) {
          onResolve({ filter: /./ }, ({ path, kind }) =>
            kind === 'dynamic-import' ? { path, external: true } : undefined,
          );
        },
      },
    ],
  });
  return outputFiles[0].text;
}

/**
 * Puts the exports of a module into a plain object. esbuild would define a function for each, twice, which takes some
 * milliseconds of each start.
 */
function withGlobalExports(code, globalName) {
  const { specifiers, range } = findExports(code);
  const members = specifiers.map(({ exported, local }) => `${exported.name}:${local.name}`);
  return `${code.slice(0, range[0])}globalThis.${globalName}={${members.join()}};${code.slice(range[1])}`;
}

/** Joins a module with everything that it imports, and shortens the names of variables. */
export async function toOneScript(folder, file) {
  const { outputFiles } = await build({
    entryPoints: [path.join(folder, file)],
    bundle: true,
    write: false,
    minify: true,
    format: 'esm',
    target: 'es2022',
    charset: 'utf8',
    legalComments: 'none',
  });
  return outputFiles[0].text;
}

/**
 * Creates a small module with the same exports as a module that was converted into a classic script. Other modules
 * import that instead.
 */
export function toStandIn(code, globalName) {
  const names = findExports(code).specifiers.map(({ exported }) => exported.name);
  return `export const{${names.join()}}=${globalName};`;
}

/**
 * The list with all exports of a module, which the bundler writes at its end. Fails if the value of one can change later,
 * as the functions above only pass on the first value.
 */
function findExports(code) {
  const program = parseAst(code, { range: true });
  const list = program.body.find(({ type }) => type === 'ExportNamedDeclaration');
  const locals = new Set(list.specifiers.map(({ local }) => local.name));
  const { variables } = analyze(program, { ecmaVersion: 2022, sourceType: 'module' }).scopes.find(
    ({ type }) => type === 'module',
  );
  const changing = variables.filter(
    (variable) => locals.has(variable.name) && variable.references.some((use) => use.isWrite() && !use.init),
  );
  if (changing.length)
    throw new Error(
      `Other scripts would not see how these change: ${changing.map((variable) => variable.name).join(', ')}`,
    );
  return list;
}

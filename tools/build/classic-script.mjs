import { build, transform } from 'esbuild';
import { analyze } from 'eslint-scope';
import { parseAst } from 'rolldown/parseAst';

/**
 * Makes a classic script of a module. Browsers run it earlier, and keep its compiled code, which they do not for modules: the app would
 * be compiled anew at each start, which is a quarter of the work.
 *
 * @param folder Where the module and its imports are.
 * @param code The module.
 * @param globalName Where the script leaves what the module exports.
 */
export async function toClassicScript(folder, code, globalName) {
  const { outputFiles } = await build({
    stdin: { contents: code, resolveDir: folder },
    bundle: true, write: false, format: 'iife', globalName, target: 'es2022',
    minify: true, charset: 'utf8', legalComments: 'none', banner: { js: '"use strict";' }, define: { 'import.meta.url': 'document.baseURI' },
    plugins: [{ name: 'later-scripts', setup({ onResolve }) {
      onResolve({ filter: /./ }, ({ path, kind }) => (kind === 'dynamic-import' ? { path, external: true } : undefined));
    } }],
  });
  return outputFiles[0].text;
}

/** Makes the names of variables short, which the bundler has left as they are in the sources. */
export async function shortenNames(code) {
  return (await transform(code, { minify: true, format: 'esm', target: 'es2022', charset: 'utf8', legalComments: 'none' })).code;
}

/** A small module that stands for one that has become a classic script, for those that import something of it. */
export function toStandIn(code, globalName) {
  return `export const{${findExports(code).join()}}=${globalName};`;
}

/** The names of a module's exports. Others get the values that they have when the script has run, so they must stay as they are. */
function findExports(code) {
  const program = parseAst(code, { range: true });
  const specifiers = program.body.filter(({ type }) => type === 'ExportNamedDeclaration').flatMap((list) => list.specifiers);
  const locals = new Set(specifiers.map(({ local }) => local.name));
  const { variables } = analyze(program, { ecmaVersion: 2022, sourceType: 'module' }).scopes.find(({ type }) => type === 'module');
  const changing = variables.filter((variable) => locals.has(variable.name) && variable.references.some((use) => use.isWrite() && !use.init));
  if (changing.length) throw new Error(`Other scripts would not see how these change: ${changing.map((variable) => variable.name).join(', ')}`);
  return specifiers.map((specifier) => specifier.exported.name);
}

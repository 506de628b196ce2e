import { build } from 'esbuild';
import { analyze } from 'eslint-scope';
import { parseAst } from 'rolldown/parseAst';

/** Where the start's script leaves what other scripts import of it. */
const SHARED = 'kestroStart';

/**
 * Makes a classic script of a module, as browsers keep the compiled code of classic scripts only: without it the app would be compiled
 * anew at each start, which is a quarter of the work. Other modules find what they import in a small module that stands for it.
 *
 * @param folder Where the module and its imports are.
 * @param name The module.
 * @param code Its content.
 */
export async function toClassicScript(folder, name, code) {
  const exported = findExports(code);
  const { outputFiles } = await build({
    stdin: { contents: code, resolveDir: folder, sourcefile: name },
    bundle: true, write: false, format: 'iife', globalName: SHARED, target: 'es2022', supported: { 'async-await': true },
    minify: true, charset: 'utf8', legalComments: 'none', banner: { js: '"use strict";' }, define: { 'import.meta.url': 'document.baseURI' },
    plugins: [{ name: 'later-scripts', setup: ({ onResolve }) => onResolve({ filter: /./ }, ({ path, kind }) => kind === 'dynamic-import' ? { path, external: true } : undefined) }],
  });
  return {
    script: outputFiles[0].text,
    module: `const s=${SHARED},${exported.map((key) => `_${key}=s.${key}`).join(',')};export{${exported.map((key) => `_${key} as ${key}`).join(',')}}`,
  };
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

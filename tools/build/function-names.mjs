import { parseAst } from 'rolldown/parseAst';

/** Matches the function with which esbuild sets the names of functions and classes. */
const HELPER = /([\w$]+)=\(\w+,\w+\)=>[\w$]+\(\w+,"name",\{value(?::\w+)?,configurable:!0\}\)/;

/**
 * Removes the original names of functions. esbuild keeps all names, as scripts of sites find services by the names of
 * their classes. But the names of functions are not needed. They take up a fourteenth of the code, and setting them
 * costs time.
 *
 * @param scripts Built scripts by file name. One of them must contain the function that sets the names.
 * @return Function that returns the code of a script without names of functions.
 */
export function functionNameRemover(scripts) {
  const [helperFile, helperCode] = Object.entries(scripts).find(([, code]) => HELPER.test(code)) ?? [];
  if (!helperFile) throw new Error('The bundler names functions in another way');
  const local = HELPER.exec(helperCode)[1];
  const exported = parseAst(helperCode)
    .body.filter(({ type }) => type === 'ExportNamedDeclaration')
    .flatMap(({ specifiers }) => specifiers)
    .find((specifier) => specifier.local.name === local).exported.name;

  return (name) => {
    const code = scripts[name];
    const program = parseAst(code, { range: true });
    const helper =
      name === helperFile
        ? local
        : program.body
            .filter(({ type, source }) => type === 'ImportDeclaration' && source.value.endsWith(helperFile))
            .flatMap(({ specifiers }) => specifiers)
            .find(({ imported }) => imported?.name === exported)?.local.name;
    return helper ? cut(code, findNames(program, helper)) : code;
  };
}

/** Finds the parts of the code that set names. When they are removed, `name(() => 1, "one")` becomes `(() => 1)`. */
function findNames(program, helper) {
  const ranges = [];
  const visit = (node) => {
    const isNaming =
      node.type === 'CallExpression' &&
      node.callee.name === helper &&
      !['ThisExpression', 'ClassExpression'].includes(node.arguments[0].type);
    if (isNaming) ranges.push(node.callee.range, [node.arguments[0].range[1], node.range[1] - 1]);
    for (const part of Object.values(node).flat()) if (part?.type) visit(part);
  };
  visit(program);
  return ranges.sort(([a], [b]) => a - b);
}

function cut(code, ranges) {
  let kept = '';
  let position = 0;
  for (const [start, end] of ranges) {
    kept += code.slice(position, start);
    position = end;
  }
  return kept + code.slice(position);
}

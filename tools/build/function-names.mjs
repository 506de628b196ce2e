import { parseAst } from 'rolldown/parseAst';

/** How the bundler's helper looks that gives a function its name. */
const HELPER = /([\w$]+)=\(\w+,\w+\)=>[\w$]+\(\w+,"name",\{value(?::\w+)?,configurable:!0\}\)/;

/**
 * The bundler keeps all names, as scripts of sites find services by their classes'. Functions don't need theirs, which are a fourteenth of
 * the code and cost time at each call.
 *
 * @param scripts Built scripts by their names, the one with the bundler's helpers among them.
 * @return Tells a script without the names of its functions.
 */
export function functionNameRemover(scripts) {
  const [helperFile, helperCode] = Object.entries(scripts).find(([, code]) => HELPER.test(code)) ?? [];
  if (!helperFile) throw new Error('The bundler names functions in another way');
  const local = HELPER.exec(helperCode)[1];
  const exported = parseAst(helperCode).body.filter(({ type }) => type === 'ExportNamedDeclaration')
    .flatMap(({ specifiers }) => specifiers).find((specifier) => specifier.local.name === local).exported.name;

  return (name) => {
    const code = scripts[name];
    const program = parseAst(code, { range: true });
    const helper = name === helperFile ? local : program.body
      .filter(({ type, source }) => type === 'ImportDeclaration' && source.value.endsWith(helperFile))
      .flatMap(({ specifiers }) => specifiers).find(({ imported }) => imported?.name === exported)?.local.name;
    return helper ? cut(code, findNames(program, helper)) : code;
  };
}

/** Where the code names functions: what is left of `name(() => 1, "one")` is `(() => 1)`. */
function findNames(program, helper) {
  const ranges = [];
  const visit = (node) => {
    const isNaming = node.type === 'CallExpression' && node.callee.name === helper && !['ThisExpression', 'ClassExpression'].includes(node.arguments[0].type);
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

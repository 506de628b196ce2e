// Compiles Angular components for the unit tests, each file on its own, so that a test can start at once.
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import ts from 'typescript';
import { constructorParametersDownlevelTransform } from '@angular/compiler-cli/private/tooling';
const options: ts.CompilerOptions = {
  target: ts.ScriptTarget.ES2022,
  module: ts.ModuleKind.ESNext,
  experimentalDecorators: true,
  useDefineForClassFields: false,
  isolatedModules: true,
  noResolve: true,
  noLib: true,
  sourceMap: true,
  inlineSources: true,
  importHelpers: true,
};
export const angularJit = () => ({
  name: 'angular-jit',
  enforce: 'pre' as const,
  transform: {
    filter: { id: /\.ts(\?|$)/, code: /@(Component|Directive|Injectable|NgModule|Pipe)\(/ },
    handler(code: string, id: string) {
      // the TypeScript compiler also uses "/" in paths on Windows
      const file = id.split('?')[0].replaceAll('\\', '/');
      const source = ts.createSourceFile(file, code, ts.ScriptTarget.ES2022, true);
      let js = '',
        map = '';
      const program = ts.createProgram([file], options, {
        getSourceFile: (n) => (n === file ? source : undefined),
        writeFile: (n, text) => {
          if (n.endsWith('.map')) map = text;
          else js = text;
        },
        getDefaultLibFileName: () => 'lib.d.ts',
        useCaseSensitiveFileNames: () => true,
        getCanonicalFileName: (n) => n,
        getCurrentDirectory: () => '',
        getNewLine: () => '\n',
        fileExists: (n) => n === file,
        readFile: () => '',
      });
      program.emit(source, undefined, undefined, false, {
        before: [inlineResources, constructorParametersDownlevelTransform(program)],
      });
      return { code: js.replace(/\/\/# sourceMappingURL=.*$/m, ''), map: JSON.parse(map) };
    },
  },
});
const inlineResources: ts.TransformerFactory<ts.SourceFile> = (context) => (source) => {
  const f = context.factory;
  const imports: ts.Statement[] = [];
  const load = (path: ts.Expression, query: string) => {
    const { text } = path as ts.StringLiteral;
    const name = f.createUniqueName('resource');
    imports.push(
      f.createImportDeclaration(
        undefined,
        f.createImportClause(false, name, undefined),
        f.createStringLiteral((text.startsWith('.') ? '' : './') + text + query),
      ),
    );
    return name;
  };
  const visit = (node: ts.Node): ts.Node => {
    if (
      ts.isPropertyAssignment(node) &&
      ts.isCallExpression(node.parent.parent) &&
      ts.isDecorator(node.parent.parent.parent)
    ) {
      const key = node.name.getText(source);
      const value = node.initializer;
      if (key === 'templateUrl') return f.createPropertyAssignment('template', load(value, '?raw'));
      if (key === 'styleUrl') return f.createPropertyAssignment('styles', load(value, '?inline'));
      if (key === 'styleUrls')
        return f.createPropertyAssignment(
          'styles',
          f.createArrayLiteralExpression((value as ts.ArrayLiteralExpression).elements.map((e) => load(e, '?inline'))),
        );
    }
    return ts.visitEachChild(node, visit, context);
  };
  const result = ts.visitNode(source, visit) as ts.SourceFile;
  return f.updateSourceFile(result, [...imports, ...result.statements]);
};

/** Folder with the source code of the app. */
export const source = fileURLToPath(new URL('../src/', import.meta.url));

/**
 * All npm packages that the app imports. Vite prepares them together at the start, as it would have to reload the page
 * otherwise.
 */
export function packagesInUse(): string[] {
  const names = new Set(['tslib', 'zone.js']);
  for (const file of readdirSync(source, { recursive: true, encoding: 'utf8' })) {
    if (!file.endsWith('.ts') || /^device.workers/.test(file)) continue;
    const imports = readFileSync(source + file, 'utf8').matchAll(
      /^(?:import|export|\}) (?!type )(?:.*\bfrom )?'(@?\w[^']*)'|\bimport\('(@?\w[^']*)'\)/gm,
    );
    for (const [, name, lazy] of imports) names.add(name ?? lazy);
  }
  names.delete('vitest');
  return [...names].sort();
}

import {
  type BindingPipe,
  CombinedRecursiveAstVisitor,
  parseTemplate,
  type TmplAstElement,
  tmplAstVisitAll,
} from '@angular/compiler';
import type { Type } from '@angular/core';

/** What Angular 21 has noted of the elements and pipes that a compiled template may use. */
interface TemplateScope {
  directiveDefs?: (() => { selectors: (string | number)[][] }[]) | null;
  pipeDefs?: (() => { name: string }[]) | null;
}

class NameVisitor extends CombinedRecursiveAstVisitor {
  readonly elements = new Set<string>();
  readonly pipes = new Set<string>();

  override visitElement(element: TmplAstElement): void {
    this.elements.add(element.name);
    super.visitElement(element);
  }

  override visitPipe(pipe: BindingPipe, context: unknown): void {
    this.pipes.add(pipe.name);
    super.visitPipe(pipe, context);
  }
}

/**
 * The elements and pipes of a template that no module brings. Angular 21 silently shows nothing in the place of such an
 * element, and in a built app its error doesn't name the missing pipe.
 *
 * @param component The class that was compiled with the template.
 */
export function findUnknownNames(template: string, component: Type<unknown>): string[] {
  const { directiveDefs, pipeDefs } = (component as unknown as { ɵcmp?: TemplateScope }).ɵcmp ?? {};
  const knownElements = new Set(directiveDefs?.().flatMap(({ selectors }) => selectors.map(([element]) => element)));
  const knownPipes = new Set(pipeDefs?.().map(({ name }) => name));

  const visitor = new NameVisitor();
  tmplAstVisitAll(visitor, parseTemplate(template, '').nodes);
  const isUnknown = (name: string): boolean =>
    name.includes('-') && name !== 'ng-container' && !knownElements.has(name) && !customElements.get(name);
  return [
    ...[...visitor.elements].filter(isUnknown).map((name) => `<${name}>`),
    ...[...visitor.pipes].filter((name) => !knownPipes.has(name)).map((name) => `the pipe "${name}"`),
  ];
}

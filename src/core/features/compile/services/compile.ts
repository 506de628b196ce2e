import {
  Compiler,
  Component,
  type ComponentFactory,
  type ComponentRef,
  EnvironmentInjector,
  inject,
  Injectable,
  type Injector,
  NgModule,
  NO_ERRORS_SCHEMA,
  type Type,
} from '@angular/core';
import { getSingletonsInjector, makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { findSyntaxErrorLine } from './syntax-error-line';

/** Shown in place of a template that can't be compiled or created. */
export const TEMPLATE_ERROR = 'Template has some errors and cannot be displayed.';

/**
 * Brings to life what sites deliver: templates become components of the running app, and scripts run with its services
 * in reach. All that this takes is loaded with the first template or script.
 */
@Injectable({ providedIn: 'root' })
export class CoreCompileProvider {
  private readonly compiler = inject(Compiler);
  private readonly logger = CoreLogger.getInstance('CoreCompileProvider');
  private exposed?: typeof import('./exposed-services');

  /**
   * Makes a component out of a template.
   *
   * @param component The class behind the template: a new one for each call, such as `class extends Base {}`.
   * @param extraImports Modules with further elements that the template may use.
   * @param source What the template is called in the console, such as "mod_attendance/view_activity".
   */
  async createAndCompileComponent<T>(
    template: string,
    component: Type<T>,
    extraImports: readonly Type<unknown>[] = [],
    source?: string,
  ): Promise<ComponentFactory<T>> {
    const [, { TEMPLATE_MODULES }, { findUnknownNames }] = await Promise.all([
      import('@angular/compiler'),
      import('./template-modules'),
      import('./unknown-names'),
    ]);
    const imports = [...TEMPLATE_MODULES, ...extraImports];

    try {
      Component({ template, standalone: false })(component);
      const module = NgModule({ imports, declarations: [component], schemas: [NO_ERRORS_SCHEMA] })(class {});
      const { componentFactories } = await this.compiler.compileModuleAndAllComponentsAsync(module);
      const unknown = findUnknownNames(template, component);
      if (unknown.length) this.logger.warn(`Nobody knows ${unknown.join(', ')} in ${source ?? 'a template'}`);
      return componentFactories.find(({ componentType }) => componentType === component) as ComponentFactory<T>;
    } catch (error) {
      this.dropFailedModule();
      this.logger.error('Error compiling template', template, ...(source ? [source] : []));
      this.logger.error(String(error), error);
      throw Object.assign(error instanceof Error ? error : new Error(), { message: TEMPLATE_ERROR });
    }
  }

  /** Compiles a template and creates its component, for whoever puts it on the page. */
  async instantiateDynamicComponent<T>(
    template: string,
    component: Type<T>,
    injector: Injector = getSingletonsInjector(),
  ): Promise<ComponentRef<T>> {
    const factory = await this.createAndCompileComponent(template, component);
    return factory.create(injector, undefined, undefined, injector.get(EnvironmentInjector));
  }

  /** Loads what scripts can reach. To be awaited before `injectLibraries`, which takes the answer. */
  async getLazyLibraries(): Promise<Type<unknown>[]> {
    this.exposed ??= await import('./exposed-services');
    return this.exposed.LAZY_SERVICES;
  }

  /** Puts the services and classes of the app into an object, by the names that sites know. */
  injectLibraries(target: object, extraProviders: readonly Type<unknown>[] = []): void {
    if (!this.exposed) throw new Error('getLazyLibraries() comes first');
    this.exposed.exposeServices(target as Record<string, unknown>, extraProviders);
  }

  /**
   * Runs a script. Answers the value of its last expression; nothing when it fails.
   *
   * @param source What the script is called in the console, such as "mod_attendance/view_activity".
   */
  executeJavascript<T = unknown>(context: object, javascript: string, source?: string): T | undefined {
    // browsers show this name, with the line, in place of "eval at evalInContext"
    const name = source && `\n//# sourceURL=${encodeURI(source)}.js`;
    try {
      return this.evalInContext.call(context, javascript + (name ?? '')) as T;
    } catch (error) {
      this.logger.error('Error evaluating javascript', error, ...(source ? [source] : []));
      const line = source && error instanceof SyntaxError && findSyntaxErrorLine(javascript, error);
      if (line) this.logger.error(`${error.message} at ${source}.js:${line}`);
      return undefined;
    }
  }

  /**
   * Runs a script whose `this` is the receiver of the call. It finds the app's services there, and none of our
   * variables.
   */
  protected evalInContext(this: object, javascript: string): unknown {
    return (new Function('return eval(arguments[0])') as (script: string) => unknown).call(this, javascript);
  }

  /**
   * Angular 21 puts each module into a queue before it compiles it. A module that fails stays there, and its error
   * comes again with the next template, though that has no fault. Compiling an empty module takes the failed one out of
   * the queue.
   */
  private dropFailedModule(): void {
    const component = Component({ template: '', standalone: false })(class {});
    const module = NgModule({ declarations: [component] })(class {});
    try {
      this.compiler.compileModuleAndAllComponentsSync(module);
    } catch {
      // the error of the failed template, which has been reported already
    }
  }
}

export const CoreCompile = makeSingletonProxy(CoreCompileProvider);

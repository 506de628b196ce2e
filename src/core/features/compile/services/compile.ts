import { Compiler, Component, ComponentFactory, inject, Injectable, NgModule, NO_ERRORS_SCHEMA, Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSharedModule } from '@/core/shared.module';

@Injectable({ providedIn: 'root' })
export class CoreCompileProvider {
  private readonly compiler = inject(Compiler);
  private readonly IMPORTS = [CoreSharedModule];

  async createAndCompileComponent<T>(template: string, cls: Type<T>, extra: Type<unknown>[] = []): Promise<ComponentFactory<T>> {
    await import('@angular/compiler'); // big, and only templates of sites need it
    Component({ template, standalone: false })(cls);
    const mod = NgModule({ imports: [...this.IMPORTS, ...extra], declarations: [cls], schemas: [NO_ERRORS_SCHEMA] })(class {});
    try {
      return (await this.compiler.compileModuleAndAllComponentsAsync(mod)).componentFactories.find(f => f.componentType === cls)! as ComponentFactory<T>;
    } catch (e) { this.dropFailedModule(); throw e; }
  }
  private dropFailedModule(): void {
    const c = Component({ template: '', standalone: false })(class {});
    const m = NgModule({ declarations: [c] })(class {});
    try { this.compiler.compileModuleAndAllComponentsSync(m); } catch { /* the old error, already reported */ }
  }
}
export const CoreCompile = makeSingletonProxy(CoreCompileProvider);

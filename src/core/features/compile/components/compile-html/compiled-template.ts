import {
  type AfterContentChecked,
  type AfterContentInit,
  type AfterViewChecked,
  type AfterViewInit,
  Directive,
  type DoCheck,
  NgZone,
  type OnDestroy,
  type OnInit,
  type Type,
} from '@angular/core';
import { Zone } from '@/core/singletons';
import { CoreCompile } from '../../services/compile';

/** How many templates are kept. Those of pages come back; those with somebody's entries in them hardly do. */
const KEPT = 50;

/**
 * The class behind a template of a site. All its members are given to it after its creation: the app's services, the
 * data of the host, and whatever the script of the site adds. Angular looks for hooks such as `ngOnDestroy` in the
 * class only, so these call the functions of the same name that the script has added.
 */
@Directive()
export class CoreCompiledTemplate
  implements OnInit, DoCheck, AfterContentInit, AfterContentChecked, AfterViewInit, AfterViewChecked, OnDestroy
{
  [member: string]: unknown;

  /**
   * Scripts of sites use the browser's own `await`, after which Angular notices nothing: what they have changed would
   * only be seen after the next tap. So the members themselves tell it.
   */
  constructor() {
    return new Proxy(this, {
      set: (members, name, value) => {
        if (!NgZone.isInAngularZone()) checkSoon();
        return Reflect.set(members, name, value);
      },
    });
  }

  ngOnInit(): void {
    this.callOwn('ngOnInit');
  }

  ngDoCheck(): void {
    this.callOwn('ngDoCheck');
  }

  ngAfterContentInit(): void {
    this.callOwn('ngAfterContentInit');
  }

  ngAfterContentChecked(): void {
    this.callOwn('ngAfterContentChecked');
  }

  ngAfterViewInit(): void {
    this.callOwn('ngAfterViewInit');
  }

  ngAfterViewChecked(): void {
    this.callOwn('ngAfterViewChecked');
  }

  ngOnDestroy(): void {
    this.callOwn('ngOnDestroy');
  }

  private callOwn(hook: string): void {
    const own: unknown = Object.hasOwn(this, hook) ? this[hook] : undefined;
    if (typeof own === 'function') own.call(this);
  }
}

let isCheckComing = false;

/** Has Angular look for changes when the script pauses. */
function checkSoon(): void {
  if (isCheckComing) return;
  isCheckComing = true;
  queueMicrotask(() => {
    isCheckComing = false;
    Zone.run(() => undefined);
  });
}

interface KeptTemplate {
  text: string;
  imports: readonly Type<unknown>[];
  component: Promise<Type<CoreCompiledTemplate>>;
}

/** The last ones used come first. */
const kept: KeptTemplate[] = [];

/**
 * Compiles a template, or finds it among those that were compiled before: then a page of a site opens as fast as any
 * other.
 *
 * @param source What the template is called in the console.
 */
export function compileTemplate(
  text: string,
  imports: readonly Type<unknown>[] = [],
  source?: string,
): Promise<Type<CoreCompiledTemplate>> {
  const index = kept.findIndex((other) => other.text === text && haveSameMembers(other.imports, imports));
  const entry =
    index < 0 ? { text, imports: [...imports], component: compile(text, imports, source) } : kept.splice(index, 1)[0];
  kept.unshift(entry);
  kept.splice(KEPT);
  // not kept if it has failed, as it may work the next time
  entry.component.catch(() => {
    if (kept.includes(entry)) kept.splice(kept.indexOf(entry), 1);
  });
  return entry.component;
}

async function compile(
  text: string,
  imports: readonly Type<unknown>[],
  source?: string,
): Promise<Type<CoreCompiledTemplate>> {
  const component = class extends CoreCompiledTemplate {};
  return (await CoreCompile.createAndCompileComponent(text, component, imports, source)).componentType;
}

const haveSameMembers = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((item, index) => item === b[index]);

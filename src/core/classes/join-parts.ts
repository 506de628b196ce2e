import { inject, type Type } from '@angular/core';
import { CoreObject } from '@/core/singletons/object';

type Members<Part> = Part extends Type<infer Service> ? Pick<Service, keyof Service> : Pick<Part, keyof Part>;
type Joined<Parts> = Parts extends readonly [infer First, ...infer Rest] ? Members<First> & Joined<Rest> : unknown;

/**
 * The base of a service that is too large for one file: it has the methods of its parts. These are services, or modules
 * of functions.
 *
 * @param getParts Called when the service is created, as the parts may import it.
 */
export function joinParts<const Parts extends readonly object[]>(getParts: () => Parts): new () => Joined<Parts> {
  class JoinedParts {
    constructor() {
      for (const part of getParts()) {
        const methods = typeof part === 'function' ? bindMethods(part as Type<object>) : part;
        for (const [name, method] of Object.entries(methods)) {
          // this also holds for private methods: they would hide those that callers need
          if (Object.hasOwn(this, name)) throw new Error(`Two parts have a method "${name}"`);
          if (!(name in this)) Object.assign(this, { [name]: method as unknown });
        }
      }
    }
  }
  return JoinedParts as new () => Joined<Parts>;
}

function bindMethods(type: Type<object>): object {
  const service = inject(type) as Record<string, unknown>;
  const methods = [...CoreObject.getAllPropertyNames(service)].map((name) => [name, service[name]] as const);
  return Object.fromEntries(
    methods.flatMap(([name, method]) => (typeof method === 'function' ? [[name, method.bind(service)]] : [])),
  );
}

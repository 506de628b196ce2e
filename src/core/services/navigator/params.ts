import type { Params } from '@angular/router';
import type { CoreNavigationParams } from './types';

const REFERENCE = 'object-ref-';

/** How many values are kept. Far more than pages can be open. */
const MAX_VALUES = 1000;

/**
 * Carries parameters of any type through the address of a page, which holds only text.
 * What the text stood for is remembered here, so it is lost when the page is reloaded: objects are missing then.
 */
export class NavigationParamsStore {
  private readonly values = new Map<string, unknown>();
  private readonly references = new WeakMap<object, string>();
  private lastReference = 0;

  /** The form of the parameters that goes into an address. */
  toQuery(params: CoreNavigationParams = {}): Params {
    const query: Params = {};
    for (const [name, value] of Object.entries(params)) {
      if (value === undefined || value === null) continue;
      query[name] = typeof value === 'object' ? this.referenceTo(value) : String(value);
      this.remember(`${name}=${query[name]}`, value);
    }
    return query;
  }

  /** The value that was given for a parameter, by its form in an address. */
  toValue(name: string, text: unknown): unknown {
    const key = `${name}=${String(text)}`;
    if (this.values.has(key)) return this.values.get(key);
    return typeof text === 'string' && text.startsWith(REFERENCE) ? undefined : text;
  }

  private referenceTo(value: object): string {
    const reference = this.references.get(value) ?? REFERENCE + ++this.lastReference;
    this.references.set(value, reference);
    return reference;
  }

  private remember(key: string, value: unknown): void {
    this.values.delete(key);
    if (typeof value === 'string') return;
    this.values.set(key, value);
    if (this.values.size > MAX_VALUES) this.values.delete(this.values.keys().next().value!);
  }
}

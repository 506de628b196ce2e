import type { Params } from '@angular/router';
import type { CoreNavigationParams } from './types';

const REFERENCE = 'object-ref-';

/** The number of values that are kept. It is far larger than the number of open pages. */
const MAX_VALUES = 1000;

/**
 * Passes parameters of any type through the address of a page, which can only contain text. The values are kept in
 * memory here, so objects are missing after a reload of the page.
 */
export class NavigationParamsStore {
  private readonly values = new Map<string, unknown>();
  private readonly references = new WeakMap<object, string>();
  private lastReference = 0;

  /** Converts parameters to text for an address. */
  toQuery(params: CoreNavigationParams = {}): Params {
    const query: Params = {};
    for (const [name, value] of Object.entries(params)) {
      if (value === undefined || value === null) continue;
      query[name] = typeof value === 'object' ? this.referenceTo(value) : String(value);
      this.remember(`${name}=${query[name]}`, value);
    }
    return query;
  }

  /** The original value of a parameter, found by its text in the address. */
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

const counters = new Map<string, number>();

/** Whether a setting or an attribute is on: true, 1, "1" or "true". */
export function isTrueOrOne(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true';
}

/** Whether a setting or an attribute is off: false, 0, "0" or "false". */
export function isFalseOrZero(value: unknown): boolean {
  return value === false || value === 0 || value === '0' || value === 'false';
}

export function notNullOrUndefined<T>(value: T | null | undefined): value is T {
  return value !== null && value !== undefined;
}

/** A number that was not answered before for the same name. */
export function getUniqueId(name: string): number {
  const id = (counters.get(name) ?? 0) + 1;
  counters.set(name, id);
  return id;
}

/** The names of an enumeration's members. */
export function enumKeys<E extends object>(enumeration: E): (keyof E & string)[] {
  return Object.keys(enumeration).filter((key) => isNaN(Number(key))) as (keyof E & string)[];
}

/** A deep copy. */
export function clone<T>(source: T): T {
  if (typeof source !== 'object' || source === null) return source;
  if (Array.isArray(source)) return source.map((item) => clone(item)) as T;
  const prototype = Object.getPrototypeOf(source) as object | null;
  if (prototype !== Object.prototype && prototype !== null) return cloneInstance(source);

  // The whole object is copied first, as this is four times as fast for the large answers of sites as copying each
  // value.
  const copy = Object.assign({}, source) as Record<string, unknown>;
  for (const key of Object.keys(copy)) {
    if (typeof copy[key] === 'object') copy[key] = clone(copy[key]);
  }
  return copy as T;
}

function cloneInstance<T extends object>(source: T): T {
  if (source instanceof Date) return new Date(source) as object as T;
  if (source instanceof Map)
    return new Map([...source].map(([key, value]) => [clone(key), clone(value)])) as object as T;
  if (source instanceof Set) return new Set([...source].map((value) => clone(value))) as object as T;
  // files and services can't be copied
  return source;
}

/**
 * Whether all properties of the left value are the same in the right one. Objects inside them are compared down to a
 * depth.
 */
export function basicLeftCompare(left: unknown, right: unknown, depth = 0): boolean {
  if (!depth || !isObject(left) || !isObject(right)) return left === right;
  return Object.keys(left).every((key) => basicLeftCompare(left[key], right[key], depth - 1));
}

/** Whether two objects have the same value for a key. A missing value is equal to an empty text. */
export function sameAtKeyMissingIsBlank(left: object, right: object, key: string): boolean {
  const valueOf = (object: object): unknown => (object as Record<string, unknown>)[key] ?? '';
  return valueOf(left) === valueOf(right);
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

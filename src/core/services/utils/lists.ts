/** The members of a record type whose values can be keys. */
type Keys<T> = keyof T & string;

export interface CoreMenuOption {
  label: string;
  value: number;
}

export type CoreTreeNode<T> = T & { children: CoreTreeNode<T>[] };

export function objectToArray<T>(object: Record<string, T>): T[] {
  return Object.values(object);
}

/**
 * One item for each property of an object, holding its key and its value under the given names.
 *
 * @param sortByKey Whether to sort, so that equal objects give equal lists.
 */
export function objectToArrayOfObjects<Item extends object = Record<string, unknown>>(
  object: object,
  keyName: string,
  valueName: string,
  sortByKey = false,
): Item[] {
  const entries = Object.entries(object);
  if (sortByKey) entries.sort(([a], [b]) => a < b ? -1 : 1);
  return entries.map(([key, value]) => ({ [keyName]: key, [valueName]: value }) as Item);
}

/** The reverse of `objectToArrayOfObjects`. */
export function objectToKeyValueMap<Value = unknown>(list: readonly object[], keyName: string, valueName: string): Record<string, Value> {
  return Object.fromEntries((list as Record<string, never>[]).map((item) => [item[keyName], item[valueName]]));
}

/** The object as the query of an address. Members of inner objects are called "name[key]". */
export function objectToGetParams(object: object): string {
  const pairs = (members: object, nameOf: (key: string) => string): string[] => Object.entries(members).flatMap(([key, value]) => (
    typeof value === 'object' && value !== null
      ? pairs(value as object, (inner) => `${nameOf(key)}[${inner}]`)
      : `${encodeURIComponent(nameOf(key))}=${encodeURIComponent(String(value ?? ''))}`
  ));
  return pairs(object, (key) => key).join('&');
}

/** Maps the value that each item has in a field to the item. */
export function arrayToObject<T extends object>(list: readonly T[], keyName: Keys<T>, target: Record<string, T> = {}): Record<string, T> {
  for (const item of list) target[String(item[keyName])] = item;
  return target;
}

/** Maps the values of a field to the items that have them. */
export function arrayToObjectMultiple<T extends object>(list: readonly T[], keyName: Keys<T>): Record<string, T[]> {
  const result: Record<string, T[]> = {};
  for (const item of list) (result[String(item[keyName])] ??= []).push(item);
  return result;
}

/** JSON text of a value, the same whatever the order in which its keys were added. */
export function sortAndStringify(value: unknown): string {
  return JSON.stringify(value, (_, part: unknown) => {
    if (typeof part !== 'object' || part === null || Array.isArray(part)) return part;
    return Object.fromEntries(Object.entries(part).sort(([a], [b]) => a < b ? -1 : 1));
  });
}

/** The same pairs in the order of their values as texts. */
export function sortValues<T>(object: Record<string, T>): Record<string, T> {
  return Object.fromEntries(Object.entries(object).sort(([, a], [, b]) => String(a).localeCompare(String(b))));
}

/** The list without repeated values, or without items that repeat the value of a field. */
export function uniqueArray<T>(list: readonly T[], keyName?: Keys<T>): T[] {
  const seen = new Set<unknown>();
  return list.filter((item) => {
    const key = keyName ? item[keyName] : item;
    return !seen.has(key) && seen.add(key);
  });
}

export function mergeArraysWithoutDuplicates<T>(first: readonly T[], second: readonly T[], keyName?: Keys<T>): T[] {
  return uniqueArray([...first, ...second], keyName);
}

export function filterByRegexp(texts: readonly string[], pattern: RegExp): string[] {
  return texts.filter((text) => text.search(pattern) >= 0);
}

export function indexOfRegexp(texts: readonly string[], pattern: RegExp): number {
  return texts.findIndex((text) => text.search(pattern) >= 0);
}

/** Puts the items of a flat list below their parents. */
export function formatTree<T extends object>(
  list: readonly T[],
  parentFieldName: Keys<T>,
  idFieldName: Keys<T>,
  rootParentId: unknown = 0,
): CoreTreeNode<T>[] {
  const nodes = list.map((item) => Object.assign(item, { children: [] }) as CoreTreeNode<T>);
  const nodesById = new Map<unknown, CoreTreeNode<T>>(nodes.map((node) => [node[idFieldName], node]));
  for (const node of nodes) {
    if (node[parentFieldName] !== rootParentId) nodesById.get(node[parentFieldName])?.children.push(node);
  }
  return nodes.filter((node) => node[parentFieldName] === rootParentId);
}

/** Options made of the labels in a text, numbered from 1. */
export function makeMenuFromList(list: string, defaultLabel?: string, separator = ',', defaultValue = 0): CoreMenuOption[] {
  const options = list.split(separator).map((label, index) => ({ label: label.trim(), value: index + 1 }));
  return defaultLabel ? [{ label: defaultLabel, value: defaultValue }, ...options] : options;
}

/**
 * The sites for which a test holds.
 *
 * @param checkAll Whether to test each of them; else the answer for the first one counts for all.
 */
export async function filterEnabledSites(
  siteIds: readonly string[],
  isEnabled: (siteId: string) => boolean | Promise<boolean>,
  checkAll = false,
): Promise<string[]> {
  if (!checkAll) return siteIds.length && await isEnabled(siteIds[0]) ? [...siteIds] : [];
  const enabled = await Promise.all(siteIds.map(async (siteId) => isEnabled(siteId)));
  return siteIds.filter((_, index) => enabled[index]);
}

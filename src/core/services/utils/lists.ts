/** The properties of a type that have text as their name. */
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
 * Converts an object to a list with an item for each property. The items have the key and the value under the given
 * names.
 *
 * @param sortByKey Whether to sort the items, so that equal objects give equal lists.
 */
export function objectToArrayOfObjects<Item extends object = Record<string, unknown>>(
  object: object,
  keyName: string,
  valueName: string,
  sortByKey = false,
): Item[] {
  const entries = Object.entries(object);
  if (sortByKey) entries.sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.map(([key, value]) => ({ [keyName]: key, [valueName]: value }) as Item);
}

/** The reverse of `objectToArrayOfObjects`. */
export function objectToKeyValueMap<Value = unknown>(
  list: readonly object[],
  keyName: string,
  valueName: string,
): Record<string, Value> {
  return Object.fromEntries((list as Record<string, never>[]).map((item) => [item[keyName], item[valueName]]));
}

/** Converts an object to the parameters of an address. Properties of inner objects are written as "name[key]". */
export function objectToGetParams(object: object): string {
  const pairs = (members: object, nameOf: (key: string) => string): string[] =>
    Object.entries(members).flatMap(([key, value]) =>
      typeof value === 'object' && value !== null
        ? pairs(value as object, (inner) => `${nameOf(key)}[${inner}]`)
        : `${encodeURIComponent(nameOf(key))}=${encodeURIComponent(String(value ?? ''))}`,
    );
  return pairs(object, (key) => key).join('&');
}

/** Converts a list to an object. Its keys are the values that the items have in a field. */
export function arrayToObject<T extends object>(
  list: readonly T[],
  keyName: Keys<T>,
  target: Record<string, T> = {},
): Record<string, T> {
  for (const item of list) target[String(item[keyName])] = item;
  return target;
}

/** Groups the items of a list by their values in a field. */
export function arrayToObjectMultiple<T extends object>(list: readonly T[], keyName: Keys<T>): Record<string, T[]> {
  const result: Record<string, T[]> = {};
  for (const item of list) (result[String(item[keyName])] ??= []).push(item);
  return result;
}

/** Converts a value to JSON. The order of its keys doesn't matter for the result. */
export function sortAndStringify(value: unknown): string {
  return JSON.stringify(value, (_, part: unknown) => {
    if (typeof part !== 'object' || part === null || Array.isArray(part)) return part;
    return Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1)));
  });
}

/** Sorts the properties of an object by their values. */
export function sortValues<T>(object: Record<string, T>): Record<string, T> {
  return Object.fromEntries(Object.entries(object).sort(([, a], [, b]) => String(a).localeCompare(String(b))));
}

/** Removes repeated values from a list or, with `keyName`, items that have the same value in that field. */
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

/** Converts a flat list to a tree, in which each item contains its children. */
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

/** Converts a text with several labels to options with numbers, beginning with 1. */
export function makeMenuFromList(
  list: string,
  defaultLabel?: string,
  separator = ',',
  defaultValue = 0,
): CoreMenuOption[] {
  const options = list.split(separator).map((label, index) => ({ label: label.trim(), value: index + 1 }));
  return defaultLabel ? [{ label: defaultLabel, value: defaultValue }, ...options] : options;
}

/**
 * Selects the sites for which a test answers true.
 *
 * @param checkAll Whether to run the test for each site. Otherwise, the result for the first one is used for all.
 */
export async function filterEnabledSites(
  siteIds: readonly string[],
  isEnabled: (siteId: string) => boolean | Promise<boolean>,
  checkAll = false,
): Promise<string[]> {
  if (!checkAll) return siteIds.length && (await isEnabled(siteIds[0])) ? [...siteIds] : [];
  const enabled = await Promise.all(siteIds.map(async (siteId) => isEnabled(siteId)));
  return siteIds.filter((_, index) => enabled[index]);
}

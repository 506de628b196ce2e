/** Helpers on lists. */
export class CoreArray {
  /** The items of all lists in one. */
  static flatten<T>(lists: readonly (readonly T[])[]): T[] {
    return lists.flat() as T[];
  }

  /** A copy of the list without one of its items. */
  static withoutItem<T>(list: readonly T[], item: T): T[] {
    return list.filter((other) => other !== item);
  }
}

/** Helpers on objects. */
export class CoreObject {
  /** Copies an object without the properties that are `undefined` or `null`. */
  static withoutEmpty<T extends object>(object: T): { [Key in keyof T]: NonNullable<T[Key]> } {
    const filled = Object.entries(object).filter(([, value]) => value !== undefined && value !== null);
    return Object.fromEntries(filled) as { [Key in keyof T]: NonNullable<T[Key]> };
  }

  /** The names of all properties of an object, inherited ones included. */
  static getAllPropertyNames(object: object): Set<string> {
    const names = new Set<string>();
    for (
      let owner: object | null = object;
      owner && owner !== Object.prototype;
      owner = Object.getPrototypeOf(owner) as object | null
    ) {
      Object.getOwnPropertyNames(owner).forEach((name) => names.add(name));
    }
    return names;
  }
}

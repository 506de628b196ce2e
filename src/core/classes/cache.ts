interface Entry {
  value: unknown;
  isValid: boolean;
}

/** Keeps named values for each of many ids in memory. */
export class CoreCache {
  private entries = new Map<string | number, Map<string, Entry>>();

  /** Stores a value and answers it. */
  setValue<T>(id: string | number, name: string, value: T): T {
    const named = this.entries.get(id) ?? new Map<string, Entry>();
    this.entries.set(id, named.set(name, { value, isValid: true }));
    return value;
  }

  /**
   * The stored value, or nothing.
   *
   * @param ignoreInvalidate Whether a value also counts after it was invalidated.
   */
  getValue<T = unknown>(id: string | number, name: string, ignoreInvalidate = false): T | undefined {
    const entry = this.entries.get(id)?.get(name);
    return entry && (entry.isValid || ignoreInvalidate) ? (entry.value as T) : undefined;
  }

  /** Marks all values of an id as out of date. */
  invalidate(id: string | number): void {
    this.entries.get(id)?.forEach((entry) => (entry.isValid = false));
  }

  clear(): void {
    this.entries.clear();
  }
}

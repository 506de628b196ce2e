/** An object whose values are created when they are first read. After a key is deleted, its value is created again. */
export function lazyKeyedMap<T>(build: (key: string) => T): Record<string, T> {
  return new Proxy<Record<string, T>>(
    {},
    {
      get: (values, key) => {
        // consoles and tests read symbols when they print the object
        if (typeof key === 'symbol') return undefined;
        if (!Object.hasOwn(values, key)) values[key] = build(key);
        return values[key];
      },
    },
  );
}

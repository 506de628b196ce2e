/** An object whose values are built when their key is first read. Deleting a key makes the next read build again. */
export function lazyKeyedMap<T>(build: (key: string) => T): Record<string, T> {
  return new Proxy<Record<string, T>>({}, {
    get: (values, key) => {
      if (typeof key === 'symbol') return undefined; // a console or a test looks at the map itself
      if (!Object.hasOwn(values, key)) values[key] = build(key);
      return values[key];
    },
  });
}

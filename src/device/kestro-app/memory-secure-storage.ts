/*
 * Implements the secure storage with a map that holds one object of values for each collection,
 * without encryption or a database.
 */
import type { SecureStorage } from './secure-storage';

/** For tests: keeps secrets only until the page is closed. */
export function memorySecureStorage(): SecureStorage {
  const collections = new Map<string, Record<string, string>>();

  return {
    get: async (names, collection) => {
      const stored = collections.get(collection) ?? {};
      // Looks for the name, not for a truthy value, so empty texts are answered too.
      return Object.fromEntries(names.filter((name) => name in stored).map((name) => [name, stored[name]]));
    },
    store: async (values, collection) =>
      void collections.set(collection, { ...collections.get(collection), ...values }),
    deleteCollection: async (collection) => void collections.delete(collection),
  };
}

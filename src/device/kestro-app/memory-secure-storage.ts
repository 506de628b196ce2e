import type { SecureStorage } from './secure-storage';

/** Forgets everything with the page, for tests. */
export function memorySecureStorage(): SecureStorage {
  const collections = new Map<string, Record<string, string>>();

  return {
    get: async (names, collection) => {
      const stored = collections.get(collection) ?? {};
      return Object.fromEntries(names.filter((name) => name in stored).map((name) => [name, stored[name]]));
    },
    store: async (values, collection) => void collections.set(collection, { ...collections.get(collection), ...values }),
    deleteCollection: async (collection) => void collections.delete(collection),
  };
}

/**
 * Stores secrets, such as tokens. Each value belongs to a collection, and deleting the collection deletes its values.
 */
export interface SecureStorage {
  /** The stored values by name. Names without a value are left out. */
  get(names: string[], collection: string): Promise<Record<string, string>>;
  store(values: Record<string, string>, collection: string): Promise<void>;
  deleteCollection(collection: string): Promise<void>;
}

interface EncryptedValue {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

const DATABASE = 'secure-storage';
const KEYS = 'keys';
const VALUES = 'values';
const KEY_NAME = 'main';
const ALGORITHM = 'AES-GCM';

/** Shared by all objects: the start of the app opens the storage early, and its first account needs it soon after. */
let opened: Promise<{ db: IDBDatabase; key: CryptoKey }> | undefined;

/**
 * Stores the values encrypted. The key is in the browser, which uses it for the app but never reveals it, not even to
 * the app.
 *
 * Transactions with values are committed explicitly. Otherwise the browser commits them when the page continues, which
 * doesn't happen if the user leaves the page at that moment: Safari keeps the page in memory as it is, and the next
 * start of the app would wait forever.
 */
export function webSecureStorage(): SecureStorage {
  const open = (): Promise<{ db: IDBDatabase; key: CryptoKey }> =>
    (opened ??= openStorage().catch((error: unknown) => {
      // the next call tries again
      opened = undefined;
      throw error;
    }));

  return {
    get: async (names, collection) => {
      const { db, key } = await open();
      const values: Record<string, string> = {};
      const transaction = db.transaction(VALUES);
      const store = transaction.objectStore(VALUES);
      const reads = names.map((name) => answerOf<EncryptedValue | undefined>(store.get([collection, name])));
      transaction.commit();
      const stored = await Promise.all(reads);
      for (const [index, value] of stored.entries()) {
        if (value)
          values[names[index]] = new TextDecoder().decode(
            await crypto.subtle.decrypt({ name: ALGORITHM, iv: value.iv }, key, value.data),
          );
      }

      return values;
    },
    store: async (values, collection) => {
      const { db, key } = await open();
      const encrypted = await Promise.all(
        Object.entries(values).map(async ([name, value]) => [name, await encrypt(key, value)] as const),
      );
      const transaction = db.transaction(VALUES, 'readwrite');
      encrypted.forEach(([name, value]) => transaction.objectStore(VALUES).put(value, [collection, name]));
      transaction.commit();
      await endOf(transaction);
    },
    deleteCollection: async (collection) => {
      const { db } = await open();
      const transaction = db.transaction(VALUES, 'readwrite');
      // as keys of the database, lists are sorted after all texts, so this covers all names of the collection
      transaction.objectStore(VALUES).delete(IDBKeyRange.bound([collection], [collection, []]));
      transaction.commit();
      await endOf(transaction);
    },
  };
}

async function encrypt(key: CryptoKey, value: string): Promise<EncryptedValue> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  return { iv, data: await crypto.subtle.encrypt({ name: ALGORITHM, iv }, key, new TextEncoder().encode(value)) };
}

async function openStorage(): Promise<{ db: IDBDatabase; key: CryptoKey }> {
  const request = indexedDB.open(DATABASE, 1);
  request.onupgradeneeded = () => [KEYS, VALUES].forEach((name) => request.result.createObjectStore(name));
  const db = await answerOf(request);
  const known = await answerOf<CryptoKey | undefined>(db.transaction(KEYS).objectStore(KEYS).get(KEY_NAME));

  return { db, key: known ?? (await createKey(db)) };
}

async function createKey(db: IDBDatabase): Promise<CryptoKey> {
  const key = await crypto.subtle.generateKey({ name: ALGORITHM, length: 256 }, false, ['encrypt', 'decrypt']);
  const store = db.transaction(KEYS, 'readwrite').objectStore(KEYS);
  // another page may have created the key since the first look
  const known = await answerOf<CryptoKey | undefined>(store.get(KEY_NAME));
  if (!known) await answerOf(store.add(key, KEY_NAME));

  return known ?? key;
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** Waits until a transaction is complete. Only then are its data stored. */
function endOf(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}

/*
 * Checks that both storages treat collections alike, and that the web version keeps its values
 * encrypted in IndexedDB. That database outlasts a test, so each test deletes its collections at
 * the end.
 */
import { expect, it, vi } from 'vitest';
import { memorySecureStorage } from './memory-secure-storage';
import { webSecureStorage } from './secure-storage';

it.each([
  ['the device', webSecureStorage],
  ['tests', memorySecureStorage],
])('keeps the values of each collection apart, on %s', async (_, create) => {
  const storage = create();
  await storage.store({ token: 'a1', privateToken: '' }, 'one');
  // This name begins like the other one, so deleting by a mere prefix would be noticed below.
  await storage.store({ token: 'ü2' }, 'one-two');
  // Replaces only the token. The empty private token must remain and be found.
  await storage.store({ token: 'a3' }, 'one');
  expect(await storage.get(['token', 'privateToken', 'other'], 'one')).toEqual({ token: 'a3', privateToken: '' });

  await storage.deleteCollection('one');
  expect(await storage.get(['token'], 'one')).toEqual({});
  expect(await storage.get(['token'], 'one-two')).toEqual({ token: 'ü2' });
  await storage.deleteCollection('one-two');
});

it('keeps secrets for the next run, and in no readable form', async () => {
  await webSecureStorage().store({ token: 'secret' }, 'site');
  // The module holds the open database and its key in a variable. A fresh copy has to read both
  // again, as after a restart.
  vi.resetModules();
  const nextRun = await import('./secure-storage');
  expect(await nextRun.webSecureStorage().get(['token'], 'site')).toEqual({ token: 'secret' });

  const request = indexedDB.open('secure-storage');
  await new Promise((resolve) => (request.onsuccess = resolve));
  const read = (store: string): Promise<unknown> =>
    new Promise((resolve) => {
      const all = request.result.transaction(store).objectStore(store).getAll();
      all.onsuccess = () => resolve(all.result);
    });
  const [{ data }] = (await read('values')) as { data: ArrayBuffer }[];
  const [key] = (await read('keys')) as CryptoKey[];
  expect(new TextDecoder().decode(data)).not.toContain('secret');
  expect(key.extractable).toBe(false);
  request.result.close();
  await webSecureStorage().deleteCollection('site');
});

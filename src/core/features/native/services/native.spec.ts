/*
 * Tests how plugins are looked up on each kind of device. Asking for a plugin gives an object at
 * once, and the real plugin is only searched when a method is called.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { KESTRO_APP } from '@/device';
import { memorySecureStorage } from '@/device/kestro-app/memory-secure-storage';
import { playDevice } from '@/device/profile';
import { CoreNative } from './native';

it.each(['android', 'browser'] as const)('finds a plugin late and only once, on %s', async (device) => {
  playDevice(device);
  // On Android the plugin comes from the app, in browsers from a registered mock.
  TestBed.overrideProvider(KESTRO_APP, {
    useValue: { secureStorage: device === 'android' ? memorySecureStorage() : undefined },
  });
  const plugin = CoreNative.plugin('secureStorage');
  if (device === 'browser') {
    // The failed search isn't remembered: the same object works once the mock is registered.
    await expect(plugin.get(['token'], 'site')).rejects.toThrow('Plugin secureStorage not found.');
    CoreNative.registerBrowserMock('secureStorage', memorySecureStorage());
  }
  await plugin.store({ token: 'a' }, 'site');
  expect(CoreNative.plugin('secureStorage')).toBe(plugin);
  expect(await plugin.get(['token'], 'site')).toEqual({ token: 'a' });
});

it('knows install referrers on Android only', async () => {
  expect(await CoreNative.plugin('installReferrer')?.getReferrer()).toEqual({ referrer: undefined });
  playDevice('ios');
  // On iOS there is no object at all, rather than one whose methods fail.
  expect(CoreNative.plugin('installReferrer')).toBeUndefined();
});

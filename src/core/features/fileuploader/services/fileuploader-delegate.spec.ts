/*
 * Checks which file sources the delegate offers on each kind of device, after a real start-up and
 * login against a demo site. The helper `offer` prepares everything and returns short names, and
 * the tests compare these or question the delegate further in the state that it leaves behind.
 */
import { expect, it } from 'vitest';
import { CoreNative } from '@/core/features/native/services/native';
import { KestroApp } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { type DeviceProfile, playDevice } from '@/device/profile';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { registerSources } from '../fileuploader.module';
import { CoreFileUploaderDelegate } from './fileuploader-delegate';

/** The sources that are offered after a login, in their order. */
async function offer(device: DeviceProfile, mimetypes?: string[], disabled: string[] = []): Promise<string[]> {
  playDevice(device);
  const demoSite = await useDemoSite();
  // Set before the login, after which the delegate is asked for its enabled sources.
  demoSite.disabledFeatures = disabled;
  CoreNative.registerBrowserMock('secureStorage', KestroApp.secureStorage!);
  await initializeDatabases();
  registerSources();
  await logIn(demoSite, 'student');
  // Turns a class such as `core-fileuploader-album-handler` into `album`.
  return CoreFileUploaderDelegate.getHandlers(mimetypes).map((source) =>
    source.class!.replace(/core-fileuploader-(.*)-handler/, '$1'),
  );
}

// Undefined accepts every type, whereas an empty list accepts none and therefore leaves no source.
// In between, one supported type is enough for a source to appear.
it.each<[DeviceProfile, string[] | undefined, string]>([
  ['android', undefined, 'album camera audio video file'],
  ['android', ['image/png'], 'album camera file'],
  ['android', ['audio/ogg', 'video/mp4'], 'album audio video file'],
  ['ios', ['audio/ogg', 'video/mp4'], 'album file'],
  ['ios', ['audio/wav', 'video/quicktime'], 'album audio video file'],
  ['browser', ['audio/wav', 'video/webm', 'image/jpeg'], 'camera video file'],
  ['browser', [], ''],
])('on %s, for %j', async (device, types, sources) => {
  expect((await offer(device, types)).join(' ')).toBe(sources);
});

it('offers nothing that the site has switched off, and nothing without a site', async () => {
  const offered = await offer('android', undefined, ['CoreFileUploaderDelegate_CoreFileUploaderCamera']);
  expect(offered).toEqual(['album', 'audio', 'video', 'file']);
  expect(CoreFileUploaderDelegate.getHandlers()[0].mimetypes).toBeUndefined();
  // A source only carries the accepted types that it supports itself, so the album loses
  // `text/plain`.
  expect(CoreFileUploaderDelegate.getHandlers(['image/png', 'text/plain'])[0].mimetypes).toEqual(['image/png']);
  CoreEvents.trigger(CoreEvents.LOGOUT, {});
  expect(CoreFileUploaderDelegate.getHandlers()).toEqual([]);
});

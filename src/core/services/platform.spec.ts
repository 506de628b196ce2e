/*
 * Plays three devices and compares the names that hold for each in the order of the list below, so
 * an expected array must keep that order. "tablet" is missing while the smallest measured side is
 * under 600 pixels.
 */
import { expect, it } from 'vitest';
import { type DeviceProfile, playDevice } from '@/device/profile';
import { CorePlatform, type CorePlatformName } from './platform';

it.each<[DeviceProfile, CorePlatformName[]]>([
  ['android', ['android', 'mobile', 'cordova', 'hybrid']],
  ['ios', ['ios', 'mobile', 'cordova', 'hybrid']],
  ['browser', ['desktop']],
])('knows the names of %s', (device, expected) => {
  playDevice(device);
  const names: CorePlatformName[] = ['android', 'ios', 'mobile', 'tablet', 'desktop', 'cordova', 'hybrid'];
  expect(names.filter((name) => CorePlatform.is(name))).toEqual(expected);
  expect([CorePlatform.isMobile(), CorePlatform.getPlatformMajorVersion() >= 8]).toEqual([
    device !== 'browser',
    device !== 'browser',
  ]);
});

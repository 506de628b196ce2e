/*
 * Checks how connection types map to the three answers of the network service, and that its signal
 * for a stable connection needs five seconds without another change.
 */
import { expect, it, vi } from 'vitest';
import { playConnection } from '@/testing/demo-site';
import type { ConnectionType } from '@/device';
import { CoreNetwork } from './network';

it.each<[ConnectionType, boolean[]]>([
  ['none', [false, false, false]],
  ['wifi', [true, true, false]],
  ['unknown', [true, true, false]],
  ['cellular', [true, false, true]],
])('knows what a connection of type %s is good for', (type, expected) => {
  playConnection(type);
  expect([CoreNetwork.isOnline(), CoreNetwork.isWifi(), CoreNetwork.isNetworkAccessLimited()]).toEqual(expected);
});

it('trusts a connection only when it has lasted', () => {
  vi.useFakeTimers();
  try {
    playConnection('none');
    const change = vi.fn();
    const stable = vi.fn();
    CoreNetwork.onChange().subscribe(change);
    CoreNetwork.onConnectShouldBeStable().subscribe(stable);
    playConnection('wifi');
    // The loss after 3000 ms restarts the wait of 5000 ms, which then ends offline, so nothing is
    // emitted.
    vi.advanceTimersByTime(3000);
    playConnection('none');
    vi.advanceTimersByTime(10000);
    // The two changes are wifi and none; the first none came before the subscription.
    expect([change.mock.calls.length, stable.mock.calls.length]).toEqual([2, 0]);
    playConnection('cellular');
    vi.advanceTimersByTime(10000);
    expect(stable).toHaveBeenCalledOnce();
  } finally {
    vi.useRealTimers();
  }
});

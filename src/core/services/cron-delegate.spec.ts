/*
 * Runs the cron delegate on a fake clock with mock jobs, and checks when they start and with which
 * arguments. Regular runs come from timers and wait in a queue, whereas a returning connection or
 * a manual sync starts jobs directly. The expected counts depend on the start delay of 10 seconds
 * and the interval of 5 minutes that `register` sets.
 */
import { beforeEach, describe, expect, it, type Mock, vi } from 'vitest';
import { CoreCronDelegate, type CoreCronHandler } from '@/core/services/cron-delegate';
import { useDatabases } from '@/testing/databases';
import { playConnection } from '@/testing/demo-site';

const MINUTE = 60000;

describe('CoreCronDelegate', () => {
  const register = (name: string, handler: Partial<CoreCronHandler> = {}): Mock => {
    const execute = vi.fn(async () => undefined);
    // `isSync` is left out, so a job counts as a sync unless the overrides say otherwise.
    CoreCronDelegate.register({ name, execute, getInterval: () => 5 * MINUTE, ...handler });
    return execute;
  };

  beforeEach(async () => {
    await useDatabases();
    playConnection('wifi');
    await CoreCronDelegate.initializeDatabase();
    vi.useFakeTimers();
    // Vitest calls the returned function after each test.
    return () => vi.useRealTimers();
  });

  it('runs each job on its interval, also after a failure and a new start', async () => {
    const job = register('job');
    await vi.advanceTimersByTimeAsync(MINUTE);
    expect(job).toHaveBeenCalledExactlyOnceWith(undefined, false);
    job.mockRejectedValueOnce(new Error('Offline'));
    vi.spyOn(console, 'error').mockReturnValue();
    // The first run came after 10 seconds. The next ones are due at 5:10 and 10:10, within the 11
    // minutes played so far. The failure at 5:10 doesn't stop the series, as the next timer is set
    // before the job runs.
    await vi.advanceTimersByTimeAsync(10 * MINUTE);
    expect(job).toHaveBeenCalledTimes(3);

    const restarted = register('job');
    await vi.advanceTimersByTimeAsync(4 * MINUTE);
    expect(restarted).toHaveBeenCalledTimes(0);
  });

  it('lets a page load before it starts what is due', async () => {
    const jobs = [register('first'), register('second')];
    const getCalls = (): number[] => jobs.map((job) => job.mock.calls.length);
    const loading = document.createElement('core-loading');
    loading.setAttribute('aria-busy', 'true');
    document.body.append(loading);
    // Both jobs are due after 10 seconds, but the queue is held up by the busy element.
    await vi.advanceTimersByTimeAsync(11000);
    expect(getCalls()).toEqual([0, 0]);

    loading.remove();
    await vi.advanceTimersByTimeAsync(1000);
    expect(getCalls()).toEqual([1, 1]);
  });

  it('synchronises a site with the syncs and whatever else can', async () => {
    const sync = register('sync');
    const manual = register('manual', { isSync: () => false, canManualSync: () => true });
    const other = register('other', { isSync: () => false });
    expect(CoreCronDelegate.hasManualSyncHandlers()).toBe(true);

    sync.mockRejectedValueOnce(new Error('No answer'));
    await expect(CoreCronDelegate.forceSyncExecution('ada')).rejects.toThrow('No answer');
    // `manual` runs although `sync` has failed, and the error is only passed on afterwards.
    // `other` is neither a sync nor open to manual syncs.
    expect([sync, manual, other].map((job) => job.mock.calls)).toEqual([[['ada', true]], [['ada', true]], []]);
  });

  it('sends all that waits when the line is back, also what was synced a moment ago', async () => {
    const sync = register('sync');
    CoreCronDelegate.startNetworkHandlers();
    // One second is less than the start delay, so this run can only come from the returning
    // connection.
    await vi.advanceTimersByTimeAsync(1000);
    expect(sync).toHaveBeenCalledExactlyOnceWith(undefined, true);

    // the connection comes back while the handler is running
    sync.mockImplementationOnce(async () => CoreCronDelegate.startNetworkHandlers());
    // The regular run is due 5 minutes after the forced one. The call made during it only marks
    // the job, which is run again with `force` as soon as the first run ends.
    await vi.advanceTimersByTimeAsync(5 * MINUTE);
    expect(sync.mock.calls.slice(1)).toEqual([
      [undefined, false],
      [undefined, true],
    ]);
  });

  it('leaves automatic syncs to Wi-Fi', async () => {
    playConnection('cellular');
    const sync = register('sync');
    const other = register('other', { isSync: () => false });
    CoreCronDelegate.startNetworkHandlers();
    await vi.advanceTimersByTimeAsync(1000);
    expect([sync.mock.calls.length, other.mock.calls.length]).toEqual([0, 1]);
    // A run that is asked for by name goes straight to `execute`, without the check for Wi-Fi.
    await CoreCronDelegate.forceCronHandlerExecution('sync');
    expect(sync).toHaveBeenCalledOnce();
  });
});

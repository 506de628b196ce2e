/*
 * Lets the frame of a package never load, to show that recovery waits for it once per service
 * instance and still restores stored results.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { CorePackageResultsService } from './package-results';

it('waits only once in each run of the app for the page of a package that does not come', async () => {
  const { site } = await useLoggedInSite();
  const siteId = site.getId();
  const source = { siteId, name: 'h5p' };
  vi.spyOn(console, 'error').mockReturnValue();
  const load = vi.spyOn(HTMLIFrameElement.prototype, 'src', 'set').mockReturnValue();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  for (const run of [1, 2]) {
    // Missing pages are remembered per instance, so a new one acts as a restart.
    const results = new CorePackageResultsService();
    const restore = vi.fn(async () => undefined);
    const recover = () => results.recover(source, `sites/${siteId}/h5p`, restore);
    const first = recover();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await first).toBe(false);

    // what the device has is brought back all the same
    await results.keep(source, { id: String(run), time: Date.now(), results: 'answer' });
    // False although the restore succeeds, because the folder still counts as missing.
    expect(await recover()).toBe(false);
    // Finished rows stay with null results, so run 2 needs a new id and gets only its own.
    expect(restore).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ results: 'answer' })]);
    expect(load).toHaveBeenCalledTimes(run);
  }
});

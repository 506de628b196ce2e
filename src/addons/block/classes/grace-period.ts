import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUtils } from '@/core/services/utils';

/** Days for which a course counts as going on after it has ended, and before it begins. */
export interface AddonBlockGracePeriod {
  after: number;
  before: number;
}

/** Reads the grace period from the site. If the site doesn't answer, there is none. */
export async function readGracePeriod(
  site: CoreSite,
  watcher: CoreLoadWatcher,
  readingStrategy = watcher.getReadingStrategy(),
): Promise<AddonBlockGracePeriod> {
  const config = await CoreUtils.ignoreErrors(
    watcher.watchRequest(site.getConfigObservable(undefined, readingStrategy)),
  );
  const getDays = (when: string): number => parseInt(config?.[`coursegraceperiod${when}`] ?? '', 10) || 0;
  return { after: getDays('after'), before: getDays('before') };
}

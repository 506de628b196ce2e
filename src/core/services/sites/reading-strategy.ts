import type { CoreSiteWSPreSets } from '@/core/classes/site/types';

/** Where a read may take its answer from. Sent by callers as a small number. */
export enum CoreSitesReadingStrategy {
  ONLY_CACHE = 0,
  PREFER_CACHE = 1,
  ONLY_NETWORK = 2,
  PREFER_NETWORK = 3,
  /** Answers from the cache at once, and again when the site has sent something newer. */
  UPDATE_IN_BACKGROUND = 4,
}

const PRESETS: Record<CoreSitesReadingStrategy, CoreSiteWSPreSets> = {
  [CoreSitesReadingStrategy.ONLY_CACHE]: { omitExpires: true, forceOffline: true },
  [CoreSitesReadingStrategy.PREFER_CACHE]: { omitExpires: true },
  [CoreSitesReadingStrategy.ONLY_NETWORK]: { getFromCache: false, emergencyCache: false },
  [CoreSitesReadingStrategy.PREFER_NETWORK]: { getFromCache: false },
  [CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND]: { updateInBackground: true, getFromCache: true, saveToCache: true },
};

/** The options of a request that a strategy stands for; a new object for each call. */
export function readingStrategyPreSets(strategy?: CoreSitesReadingStrategy): CoreSiteWSPreSets {
  return strategy === undefined ? {} : { ...PRESETS[strategy] };
}

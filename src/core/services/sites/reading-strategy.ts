import type { CoreSiteWSPreSets } from '@/core/classes/site/types';

/** Whether an answer may be a stored one. Scripts of site plugins pass the numbers. */
export enum CoreSitesReadingStrategy {
  ONLY_CACHE = 0,
  PREFER_CACHE = 1,
  ONLY_NETWORK = 2,
  PREFER_NETWORK = 3,
  /** Answers with the stored data at once, and again when the site has sent newer ones. */
  UPDATE_IN_BACKGROUND = 4,
  /**
   * Only from the site, and without its filters. Forms begin with such texts, as saving what filters have made of them
   * would delete the other languages. What was sent is found among them, too.
   */
  AS_WRITTEN = 5,
}

const PRESETS: Record<CoreSitesReadingStrategy, CoreSiteWSPreSets> = {
  [CoreSitesReadingStrategy.ONLY_CACHE]: { omitExpires: true, forceOffline: true },
  [CoreSitesReadingStrategy.PREFER_CACHE]: { omitExpires: true },
  [CoreSitesReadingStrategy.ONLY_NETWORK]: { getFromCache: false, emergencyCache: false },
  [CoreSitesReadingStrategy.PREFER_NETWORK]: { getFromCache: false },
  [CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND]: { updateInBackground: true, getFromCache: true, saveToCache: true },
  [CoreSitesReadingStrategy.AS_WRITTEN]: {
    getFromCache: false,
    emergencyCache: false,
    saveToCache: false,
    filter: false,
  },
};

/** The request options for a strategy. Each call creates a new object. */
export function readingStrategyPreSets(strategy?: CoreSitesReadingStrategy): CoreSiteWSPreSets {
  return strategy === undefined ? {} : { ...PRESETS[strategy] };
}

import type { Type } from '@angular/core';
import { CoreRatingProvider } from './services/rating';
import { CoreRatingOfflineProvider } from './services/rating-offline';
import { CoreRatingSyncProvider } from './services/rating-sync';

/** What the scripts of site plugins can use of this feature. */
export const CORE_RATING_SERVICES: Type<unknown>[] = [
  CoreRatingProvider,
  CoreRatingSyncProvider,
  CoreRatingOfflineProvider,
];

import { CoreSync } from '@/core/services/sync';
import type { CoreCommentsItem } from '../types';

/** Name under which the syncs of comments are blocked. */
export const SYNC_BLOCK = 'CoreComments';

export const getSyncId = ({ contextLevel, instanceId, component, itemId, area }: CoreCommentsItem): string =>
  [contextLevel, instanceId, component, itemId, area].join('#');

/** Does some work while the comments of the item can't be synced. */
export const withoutSync = <T>(item: CoreCommentsItem, siteId: string, work: () => Promise<T>): Promise<T> =>
  CoreSync.whileBlocked(SYNC_BLOCK, getSyncId(item), 'add', siteId, work);

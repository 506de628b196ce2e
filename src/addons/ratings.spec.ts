/*
 * Checks for a database entry, a forum post and a glossary entry that a rating stored offline and
 * sent later also reaches the cached copy of the item. Each row of the table brings a function
 * that finds an item and one that sends the waiting ratings of its kind, while the steps of the
 * test are the same for all rows.
 */
import { expect, test, vi } from 'vitest';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreRatingOffline } from '@/core/features/rating/services/rating-offline';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModData } from './mod/data/services/data';
import { AddonModDataSync } from './mod/data/services/data-sync';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModForumSync } from './mod/forum/services/forum-sync';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { AddonModGlossarySync } from './mod/glossary/services/glossary-sync';

/** An item that can be rated, and the set of items that it belongs to. */
interface Rated {
  setId?: number;
  read(options?: { readingStrategy: CoreSitesReadingStrategy }): Promise<{ ratinginfo?: CoreRatingInfo }>;
}

// The items are found by functions because the table is built when the file loads, before anybody
// is logged in.
test.each<[string, string, number, () => Promise<Rated>, () => Promise<unknown>]>([
  [
    'mod_data',
    'entry',
    9201,
    async () => {
      const [{ id }] = await AddonModData.fetchAllEntries(10_201);
      return { read: (options) => AddonModData.getEntry(10_201, id, options) };
    },
    () => AddonModDataSync.syncRatings(),
  ],
  [
    'mod_forum',
    'post',
    9045,
    async () => {
      const [{ discussion }] = (await AddonModForum.getDiscussions(10_045)).discussions;
      return { setId: discussion, read: (options) => AddonModForum.getDiscussionPosts(discussion, options) };
    },
    () => AddonModForumSync.syncRatings(),
  ],
  [
    'mod_glossary',
    'entry',
    9321,
    async () => {
      const [{ id }] = (await AddonModGlossary.getEntriesByLetter(10_321)).entries;
      return { read: (options) => AddonModGlossary.getEntry(id, options) };
    },
    () => AddonModGlossarySync.syncRatings(),
  ],
])('%s: a rating that was sent later is there without a connection, too', async (component, area, cmId, find, sync) => {
  await useLoggedInSite('teacher', { schemas: [CORE_RATING_SCHEMA] });
  const { setId = 0, read } = await find();
  // The first rating in the list is the one that gets changed, and the check at the end looks at
  // the same place in the list.
  const [{ itemid, scaleid }] = (await read()).ratinginfo!.ratings!;
  await CoreRatingOffline.addRating(component, area, 'module', cmId, itemid, setId, 90, scaleid!, 3, 3, 1);
  await sync();
  // Only the cache is read here, and it may be renewed after sync has ended, so the check is
  // repeated until it holds.
  await vi.waitFor(async () => {
    const { ratinginfo } = await read({ readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE });
    expect(ratinginfo!.ratings![0].rating).toBe(3);
  });
});

import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_FORUM_MARK_READ_EVENT } from '../constants';
import { AddonModForum } from '../services/forum';

type Counts = Map<number, number | undefined>;

/** The calls that have not been answered yet, by site and course. */
const expected = new Map<string, Promise<Counts>>();
// answers that are on their way may still count the posts that were just read
CoreEvents.on(ADDON_MOD_FORUM_MARK_READ_EVENT, () => expected.clear());

/**
 * How many unread posts each forum of a course has, by course module. The rows of a course ask together: one answer is
 * enough for all.
 */
export function getUnreadPosts(courseId: number, siteId: string): Promise<Counts> {
  const key = `${siteId}#${courseId}`;
  const counts = expected.get(key) ?? readCounts(courseId, siteId).finally(() => expected.delete(key));
  expected.set(key, counts);
  return counts;
}

async function readCounts(courseId: number, siteId: string): Promise<Counts> {
  const forums = await AddonModForum.getCourseForums(courseId, {
    readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK,
    siteId,
  });
  return new Map(forums.map(({ cmid, unreadpostscount }) => [cmid, unreadpostscount]));
}

import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourse } from '../services/course';

/** Also what is old, and whatever was asked for with it. */
const ON_DEVICE = { forceOffline: true, omitExpires: true, getEmergencyCacheUsingCacheKey: true };

/**
 * Where an activity is for which something waits, and what the user knows it by: its name, as long as the device has it, or that of the
 * course. The site isn't asked, as it may have deleted the activity.
 *
 * @param tables Where its changes wait.
 * @param id Its own id.
 */
export async function findWaitingActivity(
  tables: readonly { table: string; idColumn: string }[], modName: string, id: number, siteId: string,
): Promise<{ courseId: number; name: string }> {
  const db = await CoreSites.getSiteDb(siteId);
  const rows = await Promise.all(tables.map(({ table, idColumn }) => db.getRecords<{ courseid?: number }>(table, { [idColumn]: id })));
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  const info = await CoreUtils.ignoreErrors(CoreCourse.getModuleBasicInfoByInstance(id, modName, options));
  const courseId = rows.flat().find(({ courseid }) => courseid)?.courseid || info?.course || 0;
  if (info || !courseId) return { courseId, name: info?.name ?? '' };

  const sections = await CoreUtils.ignoreErrors(CoreCourse.getSections(courseId, false, true, ON_DEVICE, siteId), []);
  const module = sections.flatMap(({ modules }) => modules).find(({ instance, modname }) => instance === id && modname === modName);
  const name = module?.name ?? (await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, true, siteId)))?.fullname;
  return { courseId, name: name ?? '' };
}

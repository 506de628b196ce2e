import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourse } from '../services/course';

/** Finds stored answers of any age, even if they were requested with other parameters. */
const ON_DEVICE = { forceOffline: true, omitExpires: true, getEmergencyCacheUsingCacheKey: true };

/**
 * The course of an activity that has waiting changes, and a name by which the user knows it: its own or, if the device
 * doesn't have that, the name of the course. The site isn't asked, as it may have deleted the activity.
 *
 * @param tables The tables with its changes.
 * @param id Id of the activity (not that of the course module).
 */
export async function findWaitingActivity(
  tables: readonly { table: string; idColumn: string }[],
  modName: string,
  id: number,
  siteId: string,
): Promise<{ courseId: number; name: string }> {
  const db = await CoreSites.getSiteDb(siteId);
  const rows = await Promise.all(
    tables.map(({ table, idColumn }) => db.getRecords<{ courseid?: number }>(table, { [idColumn]: id })),
  );
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  const info = await CoreUtils.ignoreErrors(CoreCourse.getModuleBasicInfoByInstance(id, modName, options));
  const courseId = rows.flat().find(({ courseid }) => courseid)?.courseid || info?.course || 0;
  if (info || !courseId) return { courseId, name: info?.name ?? '' };

  const sections = await CoreUtils.ignoreErrors(CoreCourse.getSections(courseId, false, true, ON_DEVICE, siteId), []);
  const module = sections
    .flatMap(({ modules }) => modules)
    .find(({ instance, modname }) => instance === id && modname === modName);
  const name =
    module?.name ?? (await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, true, siteId)))?.fullname;
  return { courseId, name: name ?? '' };
}

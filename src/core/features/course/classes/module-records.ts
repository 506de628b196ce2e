import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import type { CoreCourseReadOptions } from '../services/course';

/**
 * The records of all activities of one type in a course. A site answers them at once, so one stored answer is good for all:
 *
 * ```ts
 * const pages = new CoreCourseModuleRecords<AddonModPagePage>('mod_page_get_pages_by_courses', 'pages', COMPONENT, `${COMPONENT}:page:`);
 * const page = await pages.get(courseId, 'coursemodule', cmId);
 * ```
 */
export class CoreCourseModuleRecords<RecordType extends object> {
  /**
   * @param ws The function that answers the records.
   * @param list Where they are in the answer.
   * @param component To which the stored answers belong.
   * @param keyPrefix What stands before the course id in the key of a stored answer.
   */
  constructor(
    private readonly ws: string, private readonly list: string, private readonly component: string, private readonly keyPrefix: string,
  ) {}

  readonly getCacheKey = (courseId: number): string => this.keyPrefix + courseId;

  /** The first record with that value in a field. Rejects when the course has none. */
  async get(courseId: number, field: keyof RecordType, value: unknown, options: CoreCourseReadOptions = {}): Promise<RecordType> {
    const site = await CoreSites.getSite(options.siteId);
    const { [this.list]: records } = await site.read<Record<string, RecordType[]>>(this.ws, { courseids: [courseId] }, {
      cacheKey: this.getCacheKey(courseId),
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
      component: this.component,
      ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
    });
    const found = records.find((record) => String(record[field]) === String(value)); // sites send some numbers as texts
    if (!found) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return found;
  }

  async invalidate(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.getCacheKey(courseId));
  }
}

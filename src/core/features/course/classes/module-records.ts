import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import type { CoreCourseReadOptions } from '../services/course';
import { moduleNotFound } from './module-not-found';

/**
 * The records of all activities of one type in a course. The site sends them together, so all of them are in one stored
 * answer:
 *
 * ```ts
 * const pages = new CoreCourseModuleRecords<AddonModPagePage>(
 *   'mod_page_get_pages_by_courses', 'pages', COMPONENT, `${COMPONENT}:page:`,
 * );
 * const page = await pages.get(courseId, 'coursemodule', cmId);
 * ```
 */
export class CoreCourseModuleRecords<RecordType extends object> {
  /**
   * @param ws Name of the web-service function that answers the records.
   * @param list Name of the member of the answer that holds them.
   * @param component The component to which the stored answers belong.
   * @param keyPrefix The part of the cache key before the course id.
   */
  constructor(
    private readonly ws: string,
    private readonly list: string,
    private readonly component: string,
    private readonly keyPrefix: string,
  ) {}

  readonly getCacheKey = (courseId: number): string => this.keyPrefix + courseId;

  /** The first record whose field has this value. Rejects when the course has none. */
  async get(
    courseId: number,
    field: keyof RecordType,
    value: unknown,
    options: CoreCourseReadOptions = {},
  ): Promise<RecordType> {
    const site = await CoreSites.getSite(options.siteId);
    const { [this.list]: records } = await site.read<Record<string, RecordType[]>>(
      this.ws,
      { courseids: [courseId] },
      {
        cacheKey: this.getCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        component: this.component,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
    // compared as text, as the site sends some numbers as text
    const found = records.find((record) => String(record[field]) === String(value));
    if (!found) throw await moduleNotFound(this.getCacheKey(courseId), options.siteId);
    return found;
  }

  async invalidate(courseId: number, siteId?: string): Promise<void> {
    await invalidate(this.getCacheKey(courseId), siteId);
  }
}

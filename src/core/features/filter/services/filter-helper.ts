import { Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreRxUtils } from '@/core/singletons/streams';
import { CoreFilterSiteMemory } from '../classes/site-memory';
import type { CoreFilterClassified, CoreFilterContext, CoreFilterFormatTextOptions, CoreFilterRecord } from '../types';
import { CoreFilter } from './filter';
import { CoreFilterDelegate } from './filter-delegate';

const READING = { readingStrategy: CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND };

/** Finds the filters for a text. The site is asked once for all texts of a course. */
@Injectable({ providedIn: 'root' })
export class CoreFilterHelperProvider {
  private readonly logger = CoreLogger.getInstance('CoreFilterHelperProvider');
  /**
   * The filters of many contexts, by course and context level. They are promises, as the site may not have answered
   * yet.
   */
  private readonly moduleContextsCache = new CoreFilterSiteMemory<Promise<CoreFilterClassified>>();

  /** Applies the filters of a context to a text. */
  async getFiltersAndFormatText(
    text: string,
    contextLevel: string,
    instanceId: number,
    options: CoreFilterFormatTextOptions = {},
    siteId?: string,
  ): Promise<{ text: string; filters: CoreFilterRecord[] }> {
    const filters = await this.getFilters(contextLevel, instanceId, options, siteId);
    return { text: await CoreFilter.formatText(text, options, filters, siteId), filters };
  }

  /**
   * The filters to apply to a text. Answers none if they can't be read.
   *
   * @param options The context is added here, and `filter` is set to false when no filter has to be applied.
   */
  async getFilters(
    contextLevel: string,
    instanceId: number,
    options: CoreFilterFormatTextOptions = {},
    siteId?: string,
  ): Promise<CoreFilterRecord[]> {
    Object.assign(options, { contextLevel, instanceId, filter: false });

    try {
      const site = await CoreSites.getSite(siteId);
      if (!CoreFilterDelegate.hasHandlers()) return []; // without handlers, the filters would not be used
      if (!CoreFilter.canGetFiltersInSite(site)) {
        options.filter = true;
        return CoreFilterDelegate.getEnabledFilters(contextLevel, instanceId);
      }

      const isWholeSite =
        contextLevel === 'system' || (contextLevel === 'course' && instanceId === site.getSiteHomeId());
      if (!isWholeSite && !(await this.siteHasFiltersToTreat(options, site.getId()))) return [];

      options.filter = true;
      const getContexts = this.getContextsReader(contextLevel, instanceId, options.courseId, site);
      return await (getContexts
        ? this.getCacheableFilters(contextLevel, instanceId, getContexts, options, site)
        : CoreFilter.getAvailableInContext(contextLevel, instanceId, site.getId()));
    } catch (error) {
      this.logger.error('Error getting filters, return an empty array', error, contextLevel, instanceId);
      return [];
    }
  }

  /** The filters of one context. Those of similar contexts are requested with them, as they are needed soon. */
  async getCacheableFilters(
    contextLevel: string,
    instanceId: number,
    getContexts: () => Promise<CoreFilterContext[]>,
    options: CoreFilterFormatTextOptions,
    site: CoreSite,
  ): Promise<CoreFilterRecord[]> {
    const key = `${options.courseId ?? -1}:${contextLevel}`;
    const known = this.moduleContextsCache.get(site, key);
    const filters = known && (await known)[contextLevel]?.[instanceId];
    if (filters) return filters;

    // read again, as another text may have asked the site meanwhile
    const current = this.moduleContextsCache.get(site, key);
    const answer =
      current && current !== known
        ? current
        : this.moduleContextsCache.set(site, key, this.ask(getContexts, site, key));
    const found = (await answer)[contextLevel]?.[instanceId];
    if (found || contextLevel !== 'course') return found ?? [];
    // in a list, the answer may be about another course that the user is not in
    return (await CoreFilter.getAvailableInContexts(await getContexts(), site.getId()))[contextLevel][instanceId];
  }

  async getCourseContexts(courseId: number, siteId?: string): Promise<CoreFilterContext[]> {
    const ids = await CoreCourses.getCourseIdsIfEnrolled(courseId, siteId);
    return ids.map((instanceid) => ({ contextlevel: 'course', instanceid }));
  }

  async getCourseModulesContexts(courseId: number, siteId?: string): Promise<CoreFilterContext[]> {
    const options = { excludeContents: true, siteId, ...READING };
    const sections = await CoreRxUtils.promiseOfFirstValue(CoreCourse.getSectionsObservable(courseId, options));
    return sections
      .flatMap((section) => section.modules.filter((module) => CoreCourseHelper.canUserViewModule(module, section)))
      .map(({ id }) => ({ contextlevel: 'module', instanceid: id }));
  }

  async getBlocksContexts(courseId: number, siteId?: string): Promise<CoreFilterContext[]> {
    const blocks = await CoreRxUtils.promiseOfFirstValue(
      CoreCourse.getCourseBlocksObservable(courseId, { siteId, ...READING }),
    );
    return blocks.map(({ instanceid }) => ({ contextlevel: 'block', instanceid }));
  }

  /** Whether the app has something to do for any of the site's filters. */
  async siteHasFiltersToTreat(options: CoreFilterFormatTextOptions, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    return CoreFilterDelegate.shouldBeApplied(
      await CoreFilter.getAvailableInContext('system', 0, site.getId()),
      options,
      site,
    );
  }

  private getContextsReader(
    contextLevel: string,
    instanceId: number,
    courseId: number | undefined,
    site: CoreSite,
  ): (() => Promise<CoreFilterContext[]>) | undefined {
    const siteId = site.getId();
    if (contextLevel === 'course') return () => this.getCourseContexts(instanceId, siteId);
    if (!courseId) return undefined;
    if (contextLevel === 'module') return () => this.getCourseModulesContexts(courseId, siteId);
    if (contextLevel === 'block' && CoreCourse.canGetCourseBlocks(site))
      return () => this.getBlocksContexts(courseId, siteId);
    return undefined;
  }

  private async ask(
    getContexts: () => Promise<CoreFilterContext[]>,
    site: CoreSite,
    key: string,
  ): Promise<CoreFilterClassified> {
    try {
      return await CoreFilter.getAvailableInContexts(await getContexts(), site.getId());
    } catch (error) {
      this.moduleContextsCache.delete(site, key); // the next text asks the site again
      throw error;
    }
  }
}

export const CoreFilterHelper = makeSingletonProxy(CoreFilterHelperProvider);

import { Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreRxUtils } from '@/core/singletons/streams';
import type {
  CoreCourseBlock,
  CoreCourseModuleData,
  CoreCourseSection,
  CoreCourseWSModule,
  CoreCourseWSSection,
} from '../../types';
import { getActivitiesCompletionCacheKey, getCourseBlocksCacheKey, getSectionsCacheKey } from './cache-keys';

export interface CoreCourseReadOptions {
  siteId?: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

export interface CoreCourseGetSectionsOptions extends CoreCourseReadOptions {
  excludeModules?: boolean;
  /** Whether to read activities without their files. */
  excludeContents?: boolean;
  /** Whether to include activities that can be used, but are not shown on the course page. True by default. */
  includeStealthModules?: boolean;
  preSets?: CoreSiteWSPreSets;
}

/** Reads the sections, activities and blocks of courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseContents {
  /**
   * Starts to read the sections before the page of the course opens. When the page asks for them, it gets the answer of
   * the same request.
   */
  async readAhead(courseId: number): Promise<void> {
    const options = { excludeContents: true, readingStrategy: CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND };
    this.requestSections(await CoreSites.getSite(), courseId, options);
  }

  getSectionsObservable(courseId: number, options: CoreCourseGetSectionsOptions = {}): Observable<CoreCourseSection[]> {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(options.siteId);
      return this.requestSections(site, courseId, options).pipe(
        map((sections) =>
          withoutUnusedSection(sections, courseId, site).map((section) => ({
            ...section,
            availabilityinfo: this.treatAvailablityInfo(section.availabilityinfo),
            modules: (section.modules ?? []).map((module) =>
              this.addAdditionalModuleData(module, courseId, section.id),
            ),
          })),
        ),
      );
    });
  }

  getSections(
    courseId: number,
    excludeModules = false,
    excludeContents = false,
    preSets?: CoreSiteWSPreSets,
    siteId?: string,
    includeStealthModules = true,
  ): Promise<CoreCourseSection[]> {
    const options = { excludeModules, excludeContents, includeStealthModules, preSets, siteId };
    return CoreRxUtils.promiseOfFirstValue(this.getSectionsObservable(courseId, options));
  }

  async getSection(
    courseId: number,
    sectionId: number,
    excludeModules?: boolean,
    excludeContents?: boolean,
    siteId?: string,
  ): Promise<CoreCourseSection> {
    if (sectionId < 0) throw new CoreError('Invalid section ID');

    const sections = await this.getSections(courseId, excludeModules, excludeContents, undefined, siteId);
    const section = sections.find(({ id }) => id === sectionId);
    if (!section) throw new CoreError('Unknown section');
    return section;
  }

  getSectionsModules(sections?: readonly CoreCourseSection[]): CoreCourseModuleData[] {
    return sections?.flatMap(({ modules }) => modules ?? []) ?? [];
  }

  getCourseBlocksObservable(courseId: number, options: CoreCourseReadOptions = {}): Observable<CoreCourseBlock[]> {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(options.siteId);
      const params = { courseid: courseId, returncontents: true };
      return site
        .readObservable<{ blocks: CoreCourseBlock[] }>('core_block_get_course_blocks', params, {
          cacheKey: getCourseBlocksCacheKey(courseId),
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
          ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
        })
        .pipe(map(({ blocks }) => blocks));
    });
  }

  getCourseBlocks(courseId: number, siteId?: string): Promise<CoreCourseBlock[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getCourseBlocksObservable(courseId, { siteId }));
  }

  /**
   * Adds the course and the section to an activity, and completes its completion data so that they can be used without
   * the activity.
   */
  addAdditionalModuleData(module: CoreCourseWSModule, courseId: number, sectionId: number): CoreCourseModuleData {
    const { completion, completiondata } = module;
    return {
      ...module,
      course: courseId,
      section: sectionId,
      completiondata:
        completiondata && completion
          ? { ...completiondata, tracking: completion, cmid: module.id, courseId }
          : undefined,
      availabilityinfo: this.treatAvailablityInfo(module.availabilityinfo),
      dates: module.dates?.filter(({ timestamp }) => timestamp), // 0 means that there is no date
    };
  }

  /** Removes the "Show more" button from a text, as it only works on the site's own pages. */
  treatAvailablityInfo<T extends string | undefined>(availabilityInfo: T): T {
    return (
      availabilityInfo && (CoreDomUtils.removeElementFromHtml(availabilityInfo, 'li[data-action="showmore"]') as T)
    );
  }

  canGetCourseBlocks(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.isVersionGreaterEqualThan('3.7');
  }

  canRequestStealthModules(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.isVersionGreaterEqualThan('3.5.3');
  }

  private requestSections(
    site: CoreSite,
    courseId: number,
    options: CoreCourseGetSectionsOptions,
  ): Observable<CoreCourseWSSection[]> {
    const { excludeModules = false, excludeContents = false, includeStealthModules = true } = options;
    const wsOptions = [
      { name: 'excludemodules', value: excludeModules },
      { name: 'excludecontents', value: excludeContents },
    ];
    if (this.canRequestStealthModules(site))
      wsOptions.push({ name: 'includestealthmodules', value: includeStealthModules });
    return site.readObservable(
      'core_course_get_contents',
      { courseid: courseId, options: wsOptions },
      {
        ...options.preSets,
        cacheKey: getSectionsCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        // Every course has a section, so nothing else may take the place of the stored ones. The site home may have none.
        ...(courseId !== site.getSiteHomeId() && { membersExpected: { 0: 'object' } }),
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  async invalidateSections(courseId: number, siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await Promise.all([
      site.invalidateWsCacheForKey(getSectionsCacheKey(courseId)),
      site.invalidateWsCacheForKey(getActivitiesCompletionCacheKey(courseId, userId || site.getUserId())),
      courseId === site.getSiteHomeId() && site.invalidateConfig(),
    ]);
  }

  async invalidateCourseBlocks(courseId: number, siteId?: string): Promise<void> {
    await invalidate(getCourseBlocksCacheKey(courseId), siteId);
  }
}

/** The site home may have a section that the site has switched off. It is left out. */
function withoutUnusedSection(
  sections: CoreCourseWSSection[],
  courseId: number,
  site: CoreSite,
): CoreCourseWSSection[] {
  const config = site.getStoredConfig();
  return courseId === site.getSiteHomeId() && config && !config['numsections'] ? sections.slice(0, -1) : sections;
}

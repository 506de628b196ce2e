import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { clone } from '@/core/services/utils/values';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { CORE_MODULES, STEALTH_MODULES_SECTION_ID } from '../../constants';
import type {
  CoreCourseModuleBasicInfo,
  CoreCourseModuleContentFile,
  CoreCourseModuleData,
  CoreCourseModuleGradeInfo,
  CoreCourseWSSection,
} from '../../types';
import { CoreCourseModuleDelegate } from '../course-module-delegate';
import { getModuleBasicInfoByInstanceCacheKey, getModuleByModNameCacheKey, getModuleCacheKey } from './cache-keys';
import { CoreCourseContents, type CoreCourseReadOptions } from './contents';

interface BasicInfoAnswer {
  cm?: CoreCourseModuleBasicInfo;
  warnings?: CoreWSExternalWarning[];
}

/** An activity whose contents may not have been read yet. */
export type CoreCourseModuleToLoad = Pick<CoreCourseModuleData, 'id' | 'course' | 'contents'>;

/** Reads single activities and resources. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModules {
  private readonly contents = inject(CoreCourseContents);
  /**
   * The requests that are running. Each row of a course may ask for its activity, and all of them use the same answer.
   */
  private readonly reading = new Map<string, Promise<CoreCourseWSSection[]>>();

  /**
   * @param modName Type of the activity. With it, the site sends all activities of the type at once, so that the answer
   * can be used for the others.
   * @param needsContents Whether the files of the activity are needed. The stored answers for the pages of courses
   * don't have them.
   */
  async getModule(
    moduleId: number,
    courseId?: number,
    sectionId?: number,
    preferCache = false,
    ignoreCache = false,
    siteId?: string,
    modName?: string,
    needsContents = false,
  ): Promise<CoreCourseModuleData> {
    if (!courseId) {
      const info = await this.getModuleBasicInfo(moduleId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      courseId = info.course;
      sectionId = info.section;
    }

    const site = await CoreSites.getSite(siteId);
    const preSets: CoreSiteWSPreSets = { omitExpires: preferCache, ...(ignoreCache && !preferCache && NO_CACHE) };
    const sections =
      (await this.readModule(site, moduleId, courseId, preSets, ignoreCache, modName)) ??
      (await this.contents.getSections(
        courseId,
        false,
        false,
        { ...preSets, getEmergencyCacheUsingCacheKey: !needsContents },
        site.getId(),
      ));

    for (const section of sections) {
      if (sectionId && section.id !== sectionId && section.id !== STEALTH_MODULES_SECTION_ID) continue;
      const module = section.modules.find(({ id }) => id === moduleId);
      // a copy, as others use the same answer
      if (module) return this.contents.addAdditionalModuleData(clone(module), courseId, section.id);
    }
    throw moduleNotFound();
  }

  /** Adds the files of a resource to its record, if they are missing. */
  async loadModuleContents(
    module: CoreCourseModuleToLoad,
    _courseId?: number,
    sectionId?: number,
    preferCache?: boolean,
    ignoreCache?: boolean,
    siteId?: string,
    modName?: string,
  ): Promise<void> {
    if (!ignoreCache && module.contents?.length) return;

    const { contents, contentsinfo } = await this.getModule(
      module.id,
      module.course,
      sectionId,
      preferCache,
      ignoreCache,
      siteId,
      modName,
      true,
    );
    if (!contents) throw moduleNotFound();
    Object.assign(module, { contents, ...(contentsinfo && { contentsinfo }) });
  }

  async getModuleContents(
    module: CoreCourseModuleToLoad,
    ...options: [
      courseId?: number,
      sectionId?: number,
      preferCache?: boolean,
      ignoreCache?: boolean,
      siteId?: string,
      modName?: string,
    ]
  ): Promise<CoreCourseModuleContentFile[]> {
    await this.loadModuleContents(module, ...options);
    return module.contents ?? [];
  }

  async getModuleBasicInfo(moduleId: number, options: CoreCourseReadOptions = {}): Promise<CoreCourseModuleBasicInfo> {
    return this.readBasicInfo(
      'core_course_get_course_module',
      { cmid: moduleId },
      getModuleCacheKey(moduleId),
      options,
    );
  }

  async getModuleBasicInfoByInstance(
    instanceId: number,
    modName: string,
    options: CoreCourseReadOptions = {},
  ): Promise<CoreCourseModuleBasicInfo> {
    const params = { instance: instanceId, module: modName };
    const cacheKey = getModuleBasicInfoByInstanceCacheKey(instanceId, modName);
    return this.readBasicInfo('core_course_get_course_module_by_instance', params, cacheKey, options);
  }

  /** How an activity is graded. Undefined when it has no grade. */
  async getModuleBasicGradeInfo(moduleId: number, siteId?: string): Promise<CoreCourseModuleGradeInfo | undefined> {
    const { advancedgrading, grade, gradecat, gradepass, outcomes, scale } = await this.getModuleBasicInfo(moduleId, {
      siteId,
    });
    if (grade === undefined && !advancedgrading && !outcomes) return undefined;
    return { advancedgrading, grade, gradecat, gradepass, outcomes, scale };
  }

  async getModuleSectionId(moduleId: number, siteId?: string): Promise<number> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    return (await this.getModuleBasicInfo(moduleId, options)).section;
  }

  async invalidateModule(moduleId: number, siteId?: string, modName?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateMultipleWsCacheForKey([
      getModuleCacheKey(moduleId),
      ...(modName ? [getModuleByModNameCacheKey(modName)] : []),
    ]);
  }

  async invalidateModuleByInstance(instanceId: number, modName: string, siteId?: string): Promise<void> {
    await invalidate(getModuleBasicInfoByInstanceCacheKey(instanceId, modName), siteId);
  }

  /** The icon for a type of activity. For files, the icon of the file type is preferred. */
  getModuleIconSrc(modName: string, modicon?: string, mimetypeIcon = ''): string {
    if (mimetypeIcon) return mimetypeIcon;

    const isKnown = CORE_MODULES.includes(modName);
    if (!isKnown && modicon) return modicon;
    const folder = CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('4.0') ? 'mod' : 'mod_legacy';
    return `assets/img/${folder}/${isKnown ? modName : 'external-tool'}.svg`;
  }

  /** Whether an activity has a page to open. */
  moduleHasView(module: Partial<Pick<CoreCourseModuleData, 'modname' | 'noviewlink' | 'url'>>): boolean {
    if (module.modname !== undefined) {
      if (module.noviewlink) return false;
      if (CoreCourseModuleDelegate.supportsFeature(module.modname, CoreConstants.FEATURE_NO_VIEW_LINK, false))
        return false;
    }
    return !!module.url;
  }

  translateModuleName(modName: string, fallback?: string): string {
    const key = `core.mod_${modName}`;
    const text = Translate.instant(key);
    return text === key ? fallback || modName : text;
  }

  /**
   * Reads one activity. Answers nothing if that isn't possible, for example because only the whole course is stored.
   */
  private async readModule(
    site: CoreSite,
    moduleId: number,
    courseId: number,
    preSets: CoreSiteWSPreSets,
    ignoreCache: boolean,
    modName?: string,
  ): Promise<CoreCourseWSSection[] | undefined> {
    const byId = { cacheKey: getModuleCacheKey(moduleId), filter: { name: 'cmid', value: moduleId } };
    const byType = modName
      ? [{ cacheKey: getModuleByModNameCacheKey(modName), filter: { name: 'modname', value: modName } }]
      : [];
    const stealth = { name: 'includestealthmodules', value: true };
    // Without a connection, the answer to a similar request may be stored, so all of them are tried.
    const attempts = [...byType, byId].flatMap(({ cacheKey, filter }) =>
      (this.contents.canRequestStealthModules(site) ? [[stealth, filter], [filter]] : [[filter]]).map((options) => ({
        cacheKey,
        options,
      })),
    );

    for (const [index, { cacheKey, options }] of attempts.entries()) {
      try {
        return await this.readTogether(
          site,
          { courseid: courseId, options },
          {
            ...preSets,
            cacheKey,
            updateFrequency: CoreSiteUpdateFrequency.RARELY,
            ...(index > 0 && { omitExpires: true }),
          },
        );
      } catch {
        if (CoreNetwork.isOnline() || ignoreCache) return undefined;
      }
    }
    return undefined;
  }

  /**
   * Shares the answer of equal requests, as `site.read` also does. But here, all callers get the same object, as
   * copying the answer for a hundred activities takes too long.
   */
  private readTogether(site: CoreSite, params: object, preSets: CoreSiteWSPreSets): Promise<CoreCourseWSSection[]> {
    const read = (): Promise<CoreCourseWSSection[]> =>
      site.read<CoreCourseWSSection[]>('core_course_get_contents', params, preSets);
    if (preSets.getFromCache === false) return read();

    const key = JSON.stringify([site.getId(), params, preSets]);
    const running = this.reading.get(key) ?? read().finally(() => this.reading.delete(key));
    this.reading.set(key, running);
    return running;
  }

  private async readBasicInfo(
    name: string,
    params: object,
    cacheKey: string,
    { siteId, readingStrategy }: CoreCourseReadOptions,
  ): Promise<CoreCourseModuleBasicInfo> {
    const site = await CoreSites.getSite(siteId);
    const { cm, warnings } = await site.read<BasicInfoAnswer>(name, params, {
      cacheKey,
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
    if (warnings?.length) throw new CoreWSError(warnings[0]);
    if (!cm) throw new CoreError(`WS ${name} failed`);
    return cm;
  }
}

const NO_CACHE: CoreSiteWSPreSets = { getFromCache: false, emergencyCache: false };

function moduleNotFound(): CoreError {
  return new CoreError(Translate.instant('core.course.modulenotfound'));
}

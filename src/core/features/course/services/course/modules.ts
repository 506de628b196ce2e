import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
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
  CoreCourseModuleBasicInfo, CoreCourseModuleContentFile, CoreCourseModuleData, CoreCourseModuleGradeInfo, CoreCourseWSSection,
} from '../../types';
import { CoreCourseModuleDelegate } from '../course-module-delegate';
import { getModuleBasicInfoByInstanceCacheKey, getModuleByModNameCacheKey, getModuleCacheKey } from './cache-keys';
import { CoreCourseContents, type CoreCourseReadOptions } from './contents';

interface BasicInfoAnswer {
  cm?: CoreCourseModuleBasicInfo;
  warnings?: CoreWSExternalWarning[];
}

/** An activity whose contents may still have to be read. */
export type CoreCourseModuleToLoad = Pick<CoreCourseModuleData, 'id' | 'course' | 'contents'>;

/** Single activities and resources. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModules {
  private readonly contents = inject(CoreCourseContents);
  /** What is being read now. Each row of a course looks for its activity in the answer with all of that type. */
  private readonly reading = new Map<string, Promise<CoreCourseWSSection[]>>();

  /**
   * @param modName To ask the site for all activities of that type at once, which other calls can then use.
   * @param needsContents Whether an activity without its files won't do: pages of courses are stored without them.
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
      const info = await this.getModuleBasicInfo(moduleId, { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE });
      courseId = info.course;
      sectionId = info.section;
    }

    const site = await CoreSites.getSite(siteId);
    const preSets: CoreSiteWSPreSets = { omitExpires: preferCache, ...ignoreCache && !preferCache && NO_CACHE };
    const sections = await this.readModule(site, moduleId, courseId, preSets, ignoreCache, modName)
      ?? await this.contents.getSections(courseId, false, false, { ...preSets, getEmergencyCacheUsingCacheKey: !needsContents }, site.getId());

    for (const section of sections) {
      if (sectionId && section.id !== sectionId && section.id !== STEALTH_MODULES_SECTION_ID) continue;
      const module = section.modules.find(({ id }) => id === moduleId);
      if (module) return this.contents.addAdditionalModuleData(clone(module), courseId, section.id); // others look at the same answer
    }
    throw moduleNotFound();
  }

  /** Reads the files of a resource into its record, unless they are there. */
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

    const { contents, contentsinfo } = await this.getModule(module.id, module.course, sectionId, preferCache, ignoreCache, siteId, modName, true);
    if (!contents) throw moduleNotFound();
    Object.assign(module, { contents, ...contentsinfo && { contentsinfo } });
  }

  async getModuleContents(
    module: CoreCourseModuleToLoad, ...options: [
      courseId?: number, sectionId?: number, preferCache?: boolean, ignoreCache?: boolean, siteId?: string, modName?: string,
    ]
  ): Promise<CoreCourseModuleContentFile[]> {
    await this.loadModuleContents(module, ...options);
    return module.contents ?? [];
  }

  async getModuleBasicInfo(moduleId: number, options: CoreCourseReadOptions = {}): Promise<CoreCourseModuleBasicInfo> {
    return this.readBasicInfo('core_course_get_course_module', { cmid: moduleId }, getModuleCacheKey(moduleId), options);
  }

  async getModuleBasicInfoByInstance(
    instanceId: number, modName: string, options: CoreCourseReadOptions = {},
  ): Promise<CoreCourseModuleBasicInfo> {
    const params = { instance: instanceId, module: modName };
    const cacheKey = getModuleBasicInfoByInstanceCacheKey(instanceId, modName);
    return this.readBasicInfo('core_course_get_course_module_by_instance', params, cacheKey, options);
  }

  /** How an activity is graded; nothing when it isn't. */
  async getModuleBasicGradeInfo(moduleId: number, siteId?: string): Promise<CoreCourseModuleGradeInfo | undefined> {
    const { advancedgrading, grade, gradecat, gradepass, outcomes, scale } = await this.getModuleBasicInfo(moduleId, { siteId });
    if (grade === undefined && !advancedgrading && !outcomes) return undefined;
    return { advancedgrading, grade, gradecat, gradepass, outcomes, scale };
  }

  async getModuleSectionId(moduleId: number, siteId?: string): Promise<number> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    return (await this.getModuleBasicInfo(moduleId, options)).section;
  }

  async invalidateModule(moduleId: number, siteId?: string, modName?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateMultipleWsCacheForKey([getModuleCacheKey(moduleId), ...modName ? [getModuleByModNameCacheKey(modName)] : []]);
  }

  async invalidateModuleByInstance(instanceId: number, modName: string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(getModuleBasicInfoByInstanceCacheKey(instanceId, modName));
  }

  /** The icon of a type of activity. What is known of the type of its file comes first. */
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
      if (CoreCourseModuleDelegate.supportsFeature(module.modname, CoreConstants.FEATURE_NO_VIEW_LINK, false)) return false;
    }
    return !!module.url;
  }

  translateModuleName(modName: string, fallback?: string): string {
    const key = `core.mod_${modName}`;
    const text = Translate.instant(key);
    return text === key ? fallback || modName : text;
  }

  /** Asks for one activity. Answers nothing when that does not work, as on a device that has only stored the whole course. */
  private async readModule(
    site: CoreSite, moduleId: number, courseId: number, preSets: CoreSiteWSPreSets, ignoreCache: boolean, modName?: string,
  ): Promise<CoreCourseWSSection[] | undefined> {
    const byId = { cacheKey: getModuleCacheKey(moduleId), filter: { name: 'cmid', value: moduleId } };
    const byType = modName ? [{ cacheKey: getModuleByModNameCacheKey(modName), filter: { name: 'modname', value: modName } }] : [];
    const stealth = { name: 'includestealthmodules', value: true };
    // offline, an answer may be stored that was asked for in another way
    const attempts = [...byType, byId].flatMap(({ cacheKey, filter }) => (
      (this.contents.canRequestStealthModules(site) ? [[stealth, filter], [filter]] : [[filter]]).map((options) => ({ cacheKey, options }))
    ));

    for (const [index, { cacheKey, options }] of attempts.entries()) {
      try {
        return await this.readTogether(site, { courseid: courseId, options }, {
          ...preSets, cacheKey, updateFrequency: CoreSiteUpdateFrequency.RARELY, ...index > 0 && { omitExpires: true },
        });
      } catch {
        if (CoreNetwork.isOnline() || ignoreCache) return undefined;
      }
    }
    return undefined;
  }

  /** Reads as the site does, where equal reads share an answer, but without a copy for everybody: a hundred copies take long. */
  private readTogether(site: CoreSite, params: object, preSets: CoreSiteWSPreSets): Promise<CoreCourseWSSection[]> {
    const read = (): Promise<CoreCourseWSSection[]> => site.read<CoreCourseWSSection[]>('core_course_get_contents', params, preSets);
    if (preSets.getFromCache === false) return read();

    const key = JSON.stringify([site.getId(), params, preSets]);
    const running = this.reading.get(key) ?? read().finally(() => this.reading.delete(key));
    this.reading.set(key, running);
    return running;
  }

  private async readBasicInfo(
    name: string, params: object, cacheKey: string, { siteId, readingStrategy }: CoreCourseReadOptions,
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

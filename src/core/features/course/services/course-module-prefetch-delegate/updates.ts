import { CoreError } from '@/core/classes/errors/error';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CACHE_PREFIX } from '../course/cache-keys';
import type { CoreCourseModulePrefetchDelegateService } from '../course-module-prefetch-delegate';
import { type CoreCourseUpdatesCheckRecord, UPDATES_CHECKS_TABLE } from '../database';
import type { CoreCourseModuleStatuses } from './statuses';

/** The changes of an activity on the site. */
export interface CoreCourseModuleUpdates {
  contextlevel: string;
  id: number;
  updates: { name: string; timeupdated?: number; itemids?: number[] }[];
}

/** The changes by course module id. `false` for activities for which the site can't tell them. */
export type CoreCourseUpdatesMap = Record<number, CoreCourseModuleUpdates | false | undefined>;

/** An activity, and the time after which changes count, in seconds. */
interface ToCheck {
  contextlevel: 'module';
  id: number;
  since: number;
}

interface UpdatesAnswer {
  instances: CoreCourseModuleUpdates[];
  warnings?: CoreWSExternalWarning[];
}

const CHECK_FUNCTION = 'core_course_check_updates';
/** The largest number of activities that a site accepts in one call. */
const MODULES_PER_CALL = 10;

/** Asks the site which activities have changed since they were downloaded. */
export class CoreCourseUpdates {
  /** The checks that are running, by site and by the activities that they are about. */
  private readonly checks = new Map<string, Promise<CoreCourseUpdatesMap>>();

  constructor(
    private readonly delegate: CoreCourseModulePrefetchDelegateService,
    private readonly statuses: CoreCourseModuleStatuses,
  ) {}

  getCourseUpdatesCacheKey(courseId: number): string {
    return `${CACHE_PREFIX}courseUpdates:${courseId}`;
  }

  getModuleUpdatesCacheKey(courseId: number, moduleId: number): string {
    return `${this.getCourseUpdatesCacheKey(courseId)}:${moduleId}`;
  }

  async canModuleUseCheckUpdates(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    return !!handler && ((await handler.canUseCheckUpdates?.(module, courseId)) ?? true);
  }

  /** The changes of a course's activities. Each section of a page asks for them, but the site is asked only once. */
  getCourseUpdatesByCourseId(courseId: number): Promise<CoreCourseUpdatesMap> {
    return this.share(`${courseId}`, async () => {
      const sections = await CoreCourse.getSections(courseId, false, true, { omitExpires: true });
      return this.getCourseUpdates(CoreCourse.getSectionsModules(sections), courseId);
    });
  }

  getCourseUpdates(modules: CoreCourseModuleData[], courseId: number): Promise<CoreCourseUpdatesMap> {
    return this.share(`${courseId}#${modules.map(({ id }) => id).join()}`, () =>
      this.fetchCourseUpdates(modules, courseId),
    );
  }

  /** The changes of one activity. Null when they don't matter, or the site can't tell them. */
  async getModuleUpdates(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache?: boolean,
    siteId?: string,
  ): Promise<CoreCourseModuleUpdates | null> {
    const { status, downloadTime = 0 } = await this.statuses.getModuleStatusAndDownloadTime(module, courseId);
    const isOnDevice = status === CoreConstants.DOWNLOADED || status === CoreConstants.OUTDATED;
    if (!isOnDevice || !(await this.canModuleUseCheckUpdates(module, courseId))) return null;

    const site = await CoreSites.getSite(siteId);
    const { instances } = await site.read<UpdatesAnswer>(
      CHECK_FUNCTION,
      paramsFor(courseId, [toCheck(module, downloadTime)]),
      {
        cacheKey: this.getModuleUpdatesCacheKey(courseId, module.id),
        ...(ignoreCache && { getFromCache: false, emergencyCache: false }),
      },
    );
    if (!instances?.[0]) throw new CoreError('Could not get module updates.');
    return instances[0];
  }

  /** Whether changes make the downloaded copy outdated. */
  async moduleHasUpdates(
    module: CoreCourseModuleData,
    courseId: number,
    updates: CoreCourseUpdatesMap,
  ): Promise<boolean> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    const moduleUpdates = updates[module.id];
    if (handler?.hasUpdates) return handler.hasUpdates(module, courseId, moduleUpdates);
    if (!moduleUpdates || !moduleUpdates.updates?.length) return false;

    const { updatesNames } = handler ?? {};
    return !updatesNames || moduleUpdates.updates.some(({ name }) => name.search(updatesNames) >= 0);
  }

  async invalidateCourseUpdates(courseId: number): Promise<void> {
    await CoreSites.getCurrentSite()?.invalidateWsCacheForKey(this.getCourseUpdatesCacheKey(courseId));
  }

  async invalidateModuleUpdates(courseId: number, moduleId: number, siteId?: string): Promise<void> {
    await invalidate(this.getModuleUpdatesCacheKey(courseId, moduleId), siteId);
  }

  private share(what: string, check: () => Promise<CoreCourseUpdatesMap>): Promise<CoreCourseUpdatesMap> {
    const key = `${CoreSites.getCurrentSiteId()}#${what}`;
    const running = this.checks.get(key) ?? check().finally(() => this.checks.delete(key));
    this.checks.set(key, running);
    return running;
  }

  private async fetchCourseUpdates(modules: CoreCourseModuleData[], courseId: number): Promise<CoreCourseUpdatesMap> {
    const site = CoreSites.getRequiredCurrentSite();
    const { toCheckList, cannotBeChecked } = await this.createToCheckList(modules, courseId);
    const result: CoreCourseUpdatesMap = Object.fromEntries(cannotBeChecked.map((id) => [id, false]));
    if (!toCheckList.length) return result;

    const params = paramsFor(courseId, toCheckList);
    const preSets: CoreSiteWSPreSets = {
      cacheKey: this.getCourseUpdatesCacheKey(courseId),
      emergencyCache: false,
      uniqueCacheKey: true,
      splitRequest: { param: 'tocheck', maxLength: MODULES_PER_CALL },
    };
    try {
      const answer = await site.read<UpdatesAnswer>(CHECK_FUNCTION, params, preSets);
      const check: CoreCourseUpdatesCheckRecord = { courseId, time: CoreSiteClock.timestamp(site) };
      // only used when the site can't be reached, so errors don't matter
      void CoreUtils.ignoreErrors(site.getDb().insertRecord(UPDATES_CHECKS_TABLE, check));
      return this.treatCheckUpdatesResult(toCheckList, answer, result);
    } catch {
      const check = await CoreUtils.ignoreErrors(
        site.getDb().getRecord<CoreCourseUpdatesCheckRecord>(UPDATES_CHECKS_TABLE, { courseId }),
      );
      if (!check) return result;

      // uses the last stored answer, even if it was about other activities or times
      const stored = await site.read<UpdatesAnswer>(CHECK_FUNCTION, params, {
        ...preSets,
        getCacheUsingCacheKey: true,
        omitExpires: true,
      });
      return this.treatCheckUpdatesResult(toCheckList, stored, result, check.time);
    }
  }

  /** The activities to ask for. Only downloaded ones can be outdated. */
  private async createToCheckList(
    modules: CoreCourseModuleData[],
    courseId: number,
  ): Promise<{ toCheckList: ToCheck[]; cannotBeChecked: number[] }> {
    const toCheckList: ToCheck[] = [];
    const cannotBeChecked: number[] = [];
    await CoreUtils.allPromisesIgnoringErrors(
      modules.map(async (module) => {
        const { status, downloadTime } = await this.statuses.getModuleStatusAndDownloadTime(module, courseId);
        if (status !== CoreConstants.DOWNLOADED) return;
        if (await this.canModuleUseCheckUpdates(module, courseId)) toCheckList.push(toCheck(module, downloadTime));
        else cannotBeChecked.push(module.id);
      }),
    );
    return { toCheckList: toCheckList.sort((a, b) => a.id - b.id), cannotBeChecked };
  }

  /** @param answerTime The time of a stored answer. It doesn't apply to activities that were downloaded later. */
  private treatCheckUpdatesResult(
    toCheckList: ToCheck[],
    { instances, warnings }: UpdatesAnswer,
    result: CoreCourseUpdatesMap,
    answerTime?: number,
  ): CoreCourseUpdatesMap {
    for (const instance of instances) result[instance.id] = instance;
    for (const { warningcode, itemid = -1 } of warnings ?? []) {
      if (warningcode === 'missingcallback') result[itemid] = false;
    }
    if (answerTime !== undefined)
      toCheckList.filter(({ since }) => since > answerTime).forEach(({ id }) => delete result[id]);
    return result;
  }
}

const toCheck = ({ id }: CoreCourseModuleData, since = 0): ToCheck => ({ contextlevel: 'module', id, since });

const paramsFor = (courseId: number, tocheck: ToCheck[]): object => ({ courseid: courseId, tocheck });

/*
 * Reads and changes video meetings through the site's web services, and names the cache entries
 * under which the answers are stored. Room and recording reads share one private method that adds
 * the component, the cache key and the reading strategy, while joining and ending are sent as
 * writes. A cache key holds the kind of answer, then the meeting's id, then the group, so that
 * entries can be dropped for one group or for all groups of a meeting. Ending a meeting
 * invalidates nothing here, so a caller that wants the new state has to invalidate the meeting
 * info first.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_BBB_COMPONENT, ADDON_MOD_BBB_MEETING_INFO } from '../constants';
import type {
  AddonModBBBData,
  AddonModBBBGetJoinUrlWSResponse,
  AddonModBBBGetRecordingsWSResponse,
  AddonModBBBMeetingInfo,
  AddonModBBBMeetingInfoWSResponse,
  AddonModBBBRecordingRow,
  AddonModBBBRecordings,
} from '../types';

const COMPONENT = ADDON_MOD_BBB_COMPONENT;
const CACHE_PREFIX = 'AddonModBBB:';

export interface AddonModBBBReadOptions extends CoreCourseReadOptions {
  /**
   * Course module id, stored with the answer as its `componentId`. It is not the meeting's own id,
   * which the methods take as `id`.
   */
  cmId?: number;
}

/** Video meetings: their rooms, one for each group, and what was recorded there. Group 0 stands for everybody. */
@Injectable({ providedIn: 'root' })
export class AddonModBBBService {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModBBBData>(
    'mod_bigbluebuttonbn_get_bigbluebuttonbns_by_courses',
    'bigbluebuttonbns',
    COMPONENT,
    `${CACHE_PREFIX}bbb:`,
  );

  /**
   * Field initialisers run from top to bottom, so this line and the next must stay below
   * `records`.
   */
  readonly getBBBsCacheKey = this.records.getCacheKey;
  /**
   * Bound because callers invoke it as a method of this service, where `this` would otherwise not
   * be `records`.
   */
  readonly invalidateBBBs = this.records.invalidate.bind(this.records);

  /**
   * Looks the meeting up by its course module id. The record found carries the `id` that the
   * methods for rooms and recordings expect.
   */
  getBBB(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModBBBData> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /** @param options.updateCache Whether the site has to ask the meeting's own server. */
  async getMeetingInfo(
    id: number,
    groupId = 0,
    { updateCache, ...options }: AddonModBBBReadOptions & { updateCache?: boolean } = {},
  ): Promise<AddonModBBBMeetingInfo> {
    // Spreading a false or undefined `updateCache` adds nothing, so the parameter is left out
    // altogether instead of being sent as false.
    const params = { bigbluebuttonbnid: id, groupid: groupId, ...(updateCache && { updatecache: true }) };
    const { features, ...info } = await this.read<AddonModBBBMeetingInfoWSResponse>(
      ADDON_MOD_BBB_MEETING_INFO,
      params,
      options,
      {
        cacheKey: this.getMeetingInfoCacheKey(id, groupId),
        // the answer is the same with and without `updatecache`, and is stored once
        getCacheUsingCacheKey: true,
        uniqueCacheKey: true,
      },
      updateCache ? { getFromCache: false } : {},
    );
    // Turns the list into a map, so that an entry named showroom with `isenabled` true becomes
    // `features.showroom === true`. When the site sends no list, the property stays absent and not
    // empty, because the component then shows both the room and the recordings.
    return features
      ? { ...info, features: CoreUtils.objectToKeyValueMap<boolean>(features, 'name', 'isenabled') }
      : info;
  }

  /**
   * Meeting 5 and group 2 give `AddonModBBB:meetingInfo:5:2`. Without a group the key ends in 0,
   * the same as for an explicit group 0.
   */
  getMeetingInfoCacheKey(id: number, groupId = 0): string {
    return this.getMeetingInfoCacheKeyPrefix(id) + groupId;
  }

  /**
   * The colon at the end matters when entries are invalidated by prefix: without it, the prefix
   * for meeting 5 would also match the keys of meeting 51.
   */
  getMeetingInfoCacheKeyPrefix(id: number): string {
    return `${CACHE_PREFIX}meetingInfo:${id}:`;
  }

  /**
   * Takes the course module id, unlike `endMeeting`, which takes the meeting's own id.
   */
  async getJoinUrl(cmId: number, groupId = 0, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const { join_url: url, warnings } = await site.write<AddonModBBBGetJoinUrlWSResponse>(
      'mod_bigbluebuttonbn_get_join_url',
      { cmid: cmId, groupid: groupId },
    );
    // A warning counts as a failure even if a URL came with it, and only the first one is
    // reported. The general message below is for an answer with neither.
    if (warnings?.length) throw new CoreWSError(warnings[0]);
    if (!url) throw new CoreError(Translate.instant('addon.mod_bigbluebuttonbn.view_error_unable_join_student'));
    return url;
  }

  async endMeeting(id: number, groupId = 0, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('mod_bigbluebuttonbn_end_meeting', { bigbluebuttonbnid: id, groupid: groupId });
  }

  async getRecordings(id: number, groupId = 0, options: AddonModBBBReadOptions = {}): Promise<AddonModBBBRecordings> {
    const { tabledata, warnings } = await this.read<AddonModBBBGetRecordingsWSResponse>(
      'mod_bigbluebuttonbn_get_recordings',
      { bigbluebuttonbnid: id, groupid: groupId },
      options,
      { cacheKey: this.getRecordingsCacheKey(id, groupId) },
    );
    // Warnings are checked before the table, so that the site's own reason wins over the general
    // error.
    if (warnings?.length) throw new CoreWSError(warnings[0]);
    if (!tabledata) throw new CoreError('Cannot retrieve recordings.');
    // The rows arrive as a JSON string. The original table is kept and the parsed rows are added
    // beside it, with an empty list as the fallback for the parser.
    return { ...tabledata, parsedData: CoreTextUtils.parseJSON<AddonModBBBRecordingRow[]>(tabledata.data, []) };
  }

  getRecordingsCacheKey(id: number, groupId = 0): string {
    return this.getRecordingsCacheKeyPrefix(id) + groupId;
  }

  getRecordingsCacheKeyPrefix(id: number): string {
    return `${CACHE_PREFIX}recordings:${id}:`;
  }

  async invalidateMeetingInfo(id: number, groupId = 0, siteId?: string): Promise<void> {
    await invalidate(this.getMeetingInfoCacheKey(id, groupId), siteId);
  }

  /**
   * Group 0 is included, since its key starts with the same prefix.
   */
  async invalidateAllGroupsMeetingInfo(id: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getMeetingInfoCacheKeyPrefix(id), siteId);
  }

  async invalidateRecordings(id: number, groupId = 0, siteId?: string): Promise<void> {
    await invalidate(this.getRecordingsCacheKey(id, groupId), siteId);
  }

  async invalidateAllGroupsRecordings(id: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getRecordingsCacheKeyPrefix(id), siteId);
  }

  /** Older sites can't tell the app of meetings. */
  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(ADDON_MOD_BBB_MEETING_INFO);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    // The id goes in twice: as the parameter for the site, and as the id that belongs to the
    // component in the log helper.
    await CoreCourseLogHelper.log(
      'mod_bigbluebuttonbn_view_bigbluebuttonbn',
      { bigbluebuttonbnid: id },
      COMPONENT,
      id,
      siteId,
    );
  }

  private async read<T>(
    ws: string,
    params: object,
    { siteId, cmId, readingStrategy }: AddonModBBBReadOptions,
    preSets: CoreSiteWSPreSets,
    more?: CoreSiteWSPreSets,
  ): Promise<T> {
    // Later spreads override earlier ones: the reading strategy can replace the caller's
    // `preSets`, and `more` replaces both. That is why `getMeetingInfo` passes `getFromCache:
    // false` as `more`; among the `preSets`, a reading strategy could undo it.
    return (await CoreSites.getSite(siteId)).read<T>(ws, params, {
      component: COMPONENT,
      componentId: cmId,
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      ...more,
    });
  }
}

export const AddonModBBB = makeSingletonProxy(AddonModBBBService);

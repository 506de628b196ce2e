import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { type CoreEventData, CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import {
  PARTICIPANTS_LIST_LIMIT,
  PROFILE_PICTURE_UPDATED,
  PROFILE_REFRESHED,
  SITE_DEFAULT_TIMEZONE,
} from '../constants';
import type { CoreUserParticipant, CoreUserParticipantsResult, CoreUserPreference, CoreUserProfile } from '../types';
import { CoreUserPreferences } from './user/preferences';
import { CoreUserPrefetch } from './user/prefetch';
import { type CoreUserDBRecord, USERS_TABLE_NAME } from './user/schema';

export type * from '../types';

const CACHE_PREFIX = 'qzUser:';
const SEARCH_FUNCTION = 'core_enrol_search_users';

/** The users of a site, and the preferences of the current one. */
@Injectable({ providedIn: 'root' })
export class CoreUserProvider {
  static readonly PARTICIPANTS_LIST_LIMIT = PARTICIPANTS_LIST_LIMIT;
  static readonly PROFILE_REFRESHED = PROFILE_REFRESHED;
  static readonly PROFILE_PICTURE_UPDATED = PROFILE_PICTURE_UPDATED;
  static readonly SITE_DEFAULT_TIMEZONE = SITE_DEFAULT_TIMEZONE;

  private readonly preferences = inject(CoreUserPreferences);
  private readonly prefetch = inject(CoreUserPrefetch);
  private readonly logger = CoreLogger.getInstance('CoreUserProvider');

  constructor() {
    CoreEvents.onMultiple([CoreEvents.USER_DELETED, CoreEvents.USER_SUSPENDED, CoreEvents.USER_NO_LOGIN], (event) => {
      this.handleUserKickedOutEvent(event).catch((error) => this.logger.error('Error forgetting a user', error));
    });
  }

  // Profiles

  /**
   * The profile of a user. If the site can't be asked, the data that are stored on the device.
   *
   * @param courseId Id of a course, to get the user's roles there as well.
   * @param forceLocal Whether the stored name and picture are enough.
   */
  async getProfile(userId: number, courseId?: number, forceLocal = false, siteId?: string): Promise<CoreUserProfile> {
    if (forceLocal)
      return this.getUserFromLocalDb(userId, siteId).catch(() => this.getUserFromWS(userId, courseId, siteId));
    try {
      return await this.getUserFromWS(userId, courseId, siteId);
    } catch (error) {
      return this.getUserFromLocalDb(userId, siteId).catch(() => {
        throw error;
      });
    }
  }

  async getUserFromWS(userId: number, courseId?: number, siteId?: string): Promise<CoreUserProfile> {
    const site = await CoreSites.getSite(siteId);
    const [name, params] =
      courseId && courseId !== site.getSiteHomeId()
        ? ['core_user_get_course_user_profiles', { userlist: [{ userid: userId, courseid: courseId }] }]
        : ['core_user_get_users_by_field', { field: 'id', values: [String(userId)] }];
    const [user] = await site.read<CoreUserProfile[]>(name, params, {
      cacheKey: this.getUserCacheKey(userId),
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
    });
    // the site has answered that there is no such user, so no stored data are used
    if (!user) throw new CoreWSError({ message: 'Cannot retrieve user info.', errorcode: 'invaliduser' });

    this.storeInBackground([user], site.getId());
    return user.country ? { ...user, country: CoreUtils.getCountryName(user.country) } : user;
  }

  /** The stored name and picture. Rejects when the device has none of this user. */
  async getUserFromLocalDb(userId: number, siteId?: string): Promise<CoreUserProfile> {
    const db = await CoreSites.getSiteDb(siteId);
    const { id, fullname, profileimageurl } = await db.getRecord<CoreUserDBRecord>(USERS_TABLE_NAME, { id: userId });
    return { id, fullname, profileimageurl: profileimageurl ?? undefined };
  }

  /** Never rejects. */
  async getUserFullNameWithDefault(userId: number, courseId?: number, siteId?: string): Promise<string> {
    try {
      return (await this.getProfile(userId, courseId, true, siteId)).fullname;
    } catch {
      return Translate.instant('core.user.userwithid', { id: userId });
    }
  }

  async invalidateUserCache(userId: number, siteId?: string): Promise<void> {
    await invalidate(this.getUserCacheKey(userId), siteId);
  }

  async logView(userId: number, courseId?: number, siteId?: string): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    return site.write('core_user_view_user_profile', { userid: userId, ...(courseId && { courseid: courseId }) });
  }

  // Users that are stored on the device

  async storeUser(userId: number, fullname: string, avatarUrl?: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const record: CoreUserDBRecord = { id: userId, fullname, profileimageurl: avatarUrl };
    await db.insertRecord(USERS_TABLE_NAME, record);
  }

  async storeUsers(
    users: Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>[],
    siteId?: string,
  ): Promise<void> {
    await Promise.all(
      users.map(async ({ id, fullname, profileimageurl }) => {
        if (id && !isNaN(Number(id))) await this.storeUser(Number(id), fullname, profileimageurl, siteId);
      }),
    );
  }

  async deleteStoredUser(userId: number, siteId?: string): Promise<void> {
    if (isNaN(userId)) throw new CoreError('Invalid user ID.');
    const db = await CoreSites.getSiteDb(siteId);
    await Promise.all([this.invalidateUserCache(userId, siteId), db.deleteRecords(USERS_TABLE_NAME, { id: userId })]);
  }

  /**
   * Deletes the stored data of a user after the site has said that he or she doesn't exist any more. The refused
   * request tells which user that is.
   */
  async handleUserKickedOutEvent({ params, siteId }: CoreEventData<typeof CoreEvents.USER_DELETED>): Promise<void> {
    const { userid, userids, field, values, userlist } = params as Partial<{
      userid: number;
      userids: number[];
      field: string;
      values: string[];
      userlist: { userid: number }[];
    }>;
    const userId = Number(
      userid ?? userids?.[0] ?? (field === 'id' ? values?.[0] : undefined) ?? userlist?.[0]?.userid,
    );
    if (userId > 0) await this.deleteStoredUser(userId, siteId);
  }

  /** Stores profiles and their pictures for times without a connection. */
  prefetchProfiles(userIds: unknown[], courseId?: number, siteId?: string): Promise<void> {
    return this.prefetch.prefetchProfiles(userIds, courseId, siteId);
  }

  /** Stores pictures for times without a connection. Their addresses are in a property of the entries. */
  prefetchUserAvatars<T extends object>(entries: T[], propertyName: keyof T & string, siteId?: string): Promise<void> {
    return this.prefetch.prefetchUserAvatars(entries, propertyName, siteId);
  }

  // Participants of courses

  /** A page of a course's participants. */
  async getParticipants(
    courseId: number,
    limitFrom = 0,
    limitNumber = PARTICIPANTS_LIST_LIMIT,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreUserParticipantsResult> {
    const site = await CoreSites.getSite(siteId);
    const options = [
      { name: 'limitfrom', value: String(limitFrom) },
      { name: 'limitnumber', value: String(limitNumber) },
      { name: 'sortby', value: 'siteorder' },
    ];
    const participants = await site.read<CoreUserParticipant[]>(
      'core_enrol_get_enrolled_users',
      { courseid: courseId, options },
      {
        cacheKey: this.getParticipantsListCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        ...(ignoreCache && CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK)),
      },
    );
    return this.toResult(participants, limitNumber, site);
  }

  /** @param searchAnywhere Whether the text may be inside a name, and not only at its beginning. */
  async searchParticipants(
    courseId: number,
    search: string,
    searchAnywhere = true,
    page = 0,
    perPage = PARTICIPANTS_LIST_LIMIT,
    siteId?: string,
  ): Promise<CoreUserParticipantsResult> {
    const site = await CoreSites.getSite(siteId);
    const participants = await site.read<CoreUserParticipant[]>(
      SEARCH_FUNCTION,
      { courseid: courseId, search, searchanywhere: searchAnywhere, page, perpage: perPage },
      { ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK), saveToCache: false },
    );
    return this.toResult(participants, perPage, site);
  }

  async canSearchParticipants(siteId?: string): Promise<boolean> {
    return this.canSearchParticipantsInSite(await CoreSites.getSite(siteId));
  }

  canSearchParticipantsInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable(SEARCH_FUNCTION);
  }

  async isParticipantsDisabled(siteId?: string): Promise<boolean> {
    return this.isParticipantsDisabledInSite(await CoreSites.getSite(siteId));
  }

  isParticipantsDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('CoreCourseOptionsDelegate_CoreUserParticipants');
  }

  /** Whether the user can see the participants of a course. */
  async isPluginEnabledForCourse(courseId: number, siteId?: string): Promise<boolean> {
    if (!courseId) throw new CoreError('Invalid course ID.');
    return CoreUtils.promiseWorks(this.getParticipants(courseId, 0, 1, siteId));
  }

  async invalidateParticipantsList(courseId: number, siteId?: string): Promise<void> {
    await invalidate(this.getParticipantsListCacheKey(courseId), siteId);
  }

  async logParticipantsView(courseId: number, siteId?: string): Promise<unknown> {
    return (await CoreSites.getSite(siteId)).write('core_user_view_user_list', { courseid: courseId });
  }

  // The user's picture

  canUpdatePicture(): Promise<boolean> {
    return Promise.resolve(true);
  }

  canUpdatePictureInSite(): boolean {
    return true;
  }

  isUpdatePictureDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('CoreUserDelegate_picture');
  }

  /** Makes an uploaded file the picture of the user. Answers its new address. */
  async changeProfilePicture(draftItemId: number, userId: number, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const { success, profileimageurl } = await site.write<{ success: boolean; profileimageurl?: string }>(
      'core_user_update_picture',
      { draftitemid: draftItemId, delete: false, userid: userId },
    );
    if (!success || !profileimageurl) throw new CoreError(Translate.instant('core.fileuploader.errorwhileuploading'));
    return profileimageurl;
  }

  // Preferences of the user

  /** Answers null when the preference has no value. */
  getUserPreference(name: string, siteId?: string): Promise<string | null> {
    return this.preferences.get(name, siteId);
  }

  getUserPreferenceOnline(
    name: string,
    siteId?: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<string | null> {
    return this.preferences.getOnline(name, siteId, readingStrategy);
  }

  /** Changes a preference. If the site can't be reached, the value is stored and sent later. */
  setUserPreference(name: string, value: string, siteId?: string): Promise<void> {
    return this.preferences.set(name, value, siteId);
  }

  /** Sends a stored preference. Rejects when it doesn't arrive. */
  syncUserPreference(name: string, siteId: string): Promise<void> {
    return this.preferences.sync(name, siteId);
  }

  /** Sends a preference at once. Without a value, the site deletes the preference. */
  updateUserPreference(name: string, value?: string | null, userId?: number, siteId?: string): Promise<void> {
    return this.preferences.update([{ type: name, value }], undefined, userId, siteId);
  }

  /** @param disableNotifications Whether the user gets no notifications at all. Unchanged by default. */
  updateUserPreferences(
    preferences: CoreUserPreference[],
    disableNotifications?: boolean,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    return this.preferences.update(preferences, disableNotifications, userId, siteId);
  }

  async invalidateUserPreference(name: string, siteId?: string): Promise<void> {
    await this.preferences.invalidate(name, siteId);
  }

  getUserCacheKey(userId: number): string {
    return `${CACHE_PREFIX}data:${userId}`;
  }

  getParticipantsListCacheKey(courseId: number): string {
    return `${CACHE_PREFIX}list:${courseId}`;
  }

  getUserPreferenceCacheKey(name: string): string {
    return this.preferences.getCacheKey(name);
  }

  private toResult(participants: CoreUserParticipant[], limit: number, site: CoreSite): CoreUserParticipantsResult {
    this.storeInBackground(participants, site.getId());
    return { participants, canLoadMore: participants.length >= limit };
  }

  private storeInBackground(users: CoreUserProfile[], siteId: string): void {
    this.storeUsers(users, siteId).catch((error) => this.logger.error('Error storing users', error));
  }
}

export const CoreUser = makeSingletonProxy(CoreUserProvider);

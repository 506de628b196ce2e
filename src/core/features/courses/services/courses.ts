import { inject, Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import type { CoreEnrolMethodRecord } from '@/core/features/enrol/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import * as constants from '../constants';
import * as cacheKeys from './courses/cache-keys';
import { CoreCoursesCatalogue } from './courses/catalogue';
import { CoreCoursesEnrolled } from './courses/enrolled';
import { CoreCoursesOptions } from './courses/options';
import { RECENT_PER_PAGE, SEARCH_PER_PAGE } from './courses/paging';

export type * from '../types';
export type { CoreCoursesGetRecentCoursesOptions } from './courses/enrolled';

/** The courses of a site: those of the user, and all others. The work is done by the classes in `courses/`. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesProvider {
  static readonly SEARCH_PER_PAGE = SEARCH_PER_PAGE;
  static readonly RECENT_PER_PAGE = RECENT_PER_PAGE;
  static readonly ENROL_INVALID_KEY = constants.ENROL_INVALID_KEY;
  static readonly EVENT_MY_COURSES_CHANGED = constants.EVENT_MY_COURSES_CHANGED;
  static readonly EVENT_MY_COURSES_UPDATED = constants.EVENT_MY_COURSES_UPDATED;
  static readonly EVENT_MY_COURSES_REFRESHED = constants.EVENT_MY_COURSES_REFRESHED;
  static readonly EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED = constants.EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED;
  static readonly ACTION_ENROL = constants.ACTION_ENROL;
  static readonly ACTION_STATE_CHANGED = constants.ACTION_STATE_CHANGED;
  static readonly ACTION_VIEW = constants.ACTION_VIEW;
  static readonly STATE_HIDDEN = constants.STATE_HIDDEN;
  static readonly STATE_FAVOURITE = constants.STATE_FAVOURITE;

  private readonly enrolled = inject(CoreCoursesEnrolled);
  private readonly catalogue = inject(CoreCoursesCatalogue);
  private readonly options = inject(CoreCoursesOptions);
  private downloadOptionsEnabled = false;

  // Courses of the user.
  readonly getUserCoursesObservable = this.enrolled.getUserCoursesObservable.bind(this.enrolled);
  readonly getUserCourses = this.enrolled.getUserCourses.bind(this.enrolled);
  readonly getUserCourse = this.enrolled.getUserCourse.bind(this.enrolled);
  readonly invalidateUserCourses = this.enrolled.invalidateUserCourses.bind(this.enrolled);
  readonly getEnrolledCoursesByCustomFieldObservable = this.enrolled.getEnrolledCoursesByCustomFieldObservable.bind(
    this.enrolled,
  );
  readonly getEnrolledCoursesByCustomField = this.enrolled.getEnrolledCoursesByCustomField.bind(this.enrolled);
  readonly getRecentCoursesObservable = this.enrolled.getRecentCoursesObservable.bind(this.enrolled);
  readonly getRecentCourses = this.enrolled.getRecentCourses.bind(this.enrolled);
  readonly invalidateRecentCourses = this.enrolled.invalidateRecentCourses.bind(this.enrolled);
  readonly setFavouriteCourse = this.enrolled.setFavouriteCourse.bind(this.enrolled);
  readonly rememberCourseState = this.enrolled.rememberCourseState.bind(this.enrolled);

  // All courses.
  readonly getCourses = this.catalogue.getCourses.bind(this.catalogue);
  readonly getCourse = this.catalogue.getCourse.bind(this.catalogue);
  readonly invalidateCourses = this.catalogue.invalidateCourses.bind(this.catalogue);
  readonly invalidateCourse = this.catalogue.invalidateCourse.bind(this.catalogue);
  readonly getCoursesByFieldObservable = this.catalogue.getCoursesByFieldObservable.bind(this.catalogue);
  readonly getCoursesByField = this.catalogue.getCoursesByField.bind(this.catalogue);
  readonly getCourseByField = this.catalogue.getCourseByField.bind(this.catalogue);
  readonly fixCoursesByFieldParams = this.catalogue.fixCoursesByFieldParams.bind(this.catalogue);
  readonly invalidateCoursesByField = this.catalogue.invalidateCoursesByField.bind(this.catalogue);
  readonly getCategories = this.catalogue.getCategories.bind(this.catalogue);
  readonly invalidateCategories = this.catalogue.invalidateCategories.bind(this.catalogue);
  readonly search = this.catalogue.search.bind(this.catalogue);

  // What the user can see and do in courses.
  readonly getCourseIdsForAdminAndNavOptions = this.options.getCourseIdsForAdminAndNavOptions.bind(this.options);
  readonly getCourseIdsIfEnrolled = this.options.getCourseIdsIfEnrolled.bind(this.options);
  readonly getCoursesAdminAndNavOptionsObservable = this.options.getCoursesAdminAndNavOptionsObservable.bind(
    this.options,
  );
  readonly getCoursesAdminAndNavOptions = this.options.getCoursesAdminAndNavOptions.bind(this.options);
  readonly getUserNavigationOptionsObservable = this.options.getUserNavigationOptionsObservable.bind(this.options);
  readonly getUserNavigationOptions = this.options.getUserNavigationOptions.bind(this.options);
  readonly getUserAdministrationOptionsObservable = this.options.getUserAdministrationOptionsObservable.bind(
    this.options,
  );
  readonly getUserAdministrationOptions = this.options.getUserAdministrationOptions.bind(this.options);
  readonly formatUserAdminOrNavOptions = this.options.formatUserAdminOrNavOptions.bind(this.options);
  readonly invalidateCoursesAdminAndNavOptions = this.options.invalidateCoursesAdminAndNavOptions.bind(this.options);
  readonly invalidateUserAdministrationOptions = this.options.invalidateUserAdministrationOptions.bind(this.options);
  readonly invalidateUserAdministrationOptionsForCourses =
    this.options.invalidateUserAdministrationOptionsForCourses.bind(this.options);
  readonly invalidateUserNavigationOptions = this.options.invalidateUserNavigationOptions.bind(this.options);
  readonly invalidateUserNavigationOptionsForCourses = this.options.invalidateUserNavigationOptionsForCourses.bind(
    this.options,
  );

  // Enrolment methods, under the names that scripts of site plugins use.
  getCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<CoreEnrolMethodRecord[]> {
    return CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, { siteId });
  }

  invalidateCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<void> {
    return CoreEnrol.invalidateCourseEnrolmentMethods(courseId, siteId);
  }

  // Scripts of site plugins call these. The types of enrolment now do this themselves.

  async getCourseGuestEnrolmentInfo(instanceId: number, siteId?: string) {
    const { AddonEnrolGuest } = await import('@/addons/enrol/guest/services/guest');
    return AddonEnrolGuest.getGuestEnrolmentInfo(instanceId, siteId);
  }

  async invalidateCourseGuestEnrolmentInfo(instanceId: number, siteId?: string): Promise<void> {
    const { AddonEnrolGuest } = await import('@/addons/enrol/guest/services/guest');
    await AddonEnrolGuest.invalidateGuestEnrolmentInfo(instanceId, siteId);
  }

  async selfEnrol(courseId: number, password = '', instanceId?: number, siteId?: string): Promise<boolean> {
    const { AddonEnrolSelf } = await import('@/addons/enrol/self/services/self');
    return AddonEnrolSelf.selfEnrol(courseId, password, instanceId, siteId);
  }

  // Names under which answers are stored.
  readonly getUserCoursesCacheKey = cacheKeys.getUserCoursesCacheKey;
  readonly getCoursesCacheKey = cacheKeys.getCoursesCacheKey;
  readonly getCoursesByFieldCacheKey = cacheKeys.getCoursesByFieldCacheKey;
  readonly getCategoriesCacheKey = cacheKeys.getCategoriesCacheKey;
  readonly getRecentCoursesCacheKey = cacheKeys.getRecentCoursesCacheKey;
  readonly getUserAdministrationOptionsCommonCacheKey = cacheKeys.getUserAdministrationOptionsCommonCacheKey;
  readonly getUserAdministrationOptionsCacheKey = cacheKeys.getUserAdministrationOptionsCacheKey;
  readonly getUserNavigationOptionsCommonCacheKey = cacheKeys.getUserNavigationOptionsCommonCacheKey;
  readonly getUserNavigationOptionsCacheKey = cacheKeys.getUserNavigationOptionsCacheKey;

  // Scripts of site plugins still ask for these. All supported sites give the same answers.
  canGetAdminAndNavOptions(): boolean {
    return true;
  }
  isGetCoursesByFieldAvailable(): boolean {
    return true;
  }
  async isGetCoursesByFieldAvailableInSite(): Promise<boolean> {
    return true;
  }

  // What a site has switched off in the app. Without a site, everything counts as switched off.

  /** Whether single courses can't be downloaded. */
  isDownloadCourseDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !site || site.isOfflineDisabled() || site.isFeatureDisabled('NoDelegate_CoreCourseDownload');
  }

  async isDownloadCourseDisabled(siteId?: string): Promise<boolean> {
    return this.isDownloadCourseDisabledInSite(await CoreSites.getSite(siteId));
  }

  /** Whether several courses can't be downloaded at once. */
  isDownloadCoursesDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !site || site.isOfflineDisabled() || site.isFeatureDisabled('NoDelegate_CoreCoursesDownload');
  }

  async isDownloadCoursesDisabled(siteId?: string): Promise<boolean> {
    return this.isDownloadCoursesDisabledInSite(await CoreSites.getSite(siteId));
  }

  isMyCoursesDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !site || site.isFeatureDisabled('CoreMainMenuDelegate_CoreCourses');
  }

  async isMyCoursesDisabled(siteId?: string): Promise<boolean> {
    return this.isMyCoursesDisabledInSite(await CoreSites.getSite(siteId));
  }

  isSearchCoursesDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !site || site.isFeatureDisabled('CoreCourseOptionsDelegate_search');
  }

  async isSearchCoursesDisabled(siteId?: string): Promise<boolean> {
    return this.isSearchCoursesDisabledInSite(await CoreSites.getSite(siteId));
  }

  /** Whether lists of courses show their download buttons. */
  getCourseDownloadOptionsEnabled(): boolean {
    return this.downloadOptionsEnabled;
  }

  setCourseDownloadOptionsEnabled(enabled: boolean): void {
    if (this.downloadOptionsEnabled === enabled) return;
    this.downloadOptionsEnabled = enabled;
    CoreEvents.trigger(constants.EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED, { enabled });
  }

  /** Logs on the site that the user has viewed a page: "dashboard" or "my". */
  async logView(page: string): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const name = 'core_my_view_page';
    if (site.wsAvailable(name)) await site.write(name, { page }, { responseExpected: false });
  }
}

export const CoreCourses = makeSingletonProxy(CoreCoursesProvider);

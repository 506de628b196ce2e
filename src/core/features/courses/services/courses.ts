import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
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

/** The courses of a site: those of the user, and all others. The work is done by the classes in `courses/`. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesProvider extends joinParts(() => [
  CoreCoursesEnrolled,
  CoreCoursesCatalogue,
  CoreCoursesOptions,
  cacheKeys,
]) {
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

  private downloadOptionsEnabled = false;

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

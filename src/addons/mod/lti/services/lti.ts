/*
 * Reads tools and their launch data from the site, decides where a tool opens, and launches it.
 * For a launch in the app, the endpoint and parameters from getLtiLaunchData go to launch, which
 * writes them into a local page and opens that page. The page lies at one fixed path, shared by
 * all launches, until deleteLauncher removes it.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFile } from '@/core/services/file';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { FORM_PAGE } from '@/device/local-urls/paths';
import { ADDON_MOD_LTI_COMPONENT } from '../constants';
import type { AddonModLtiLaunchData, AddonModLtiLti, AddonModLtiParam } from '../types';
import { createLauncherPage } from './launcher-page';

const COMPONENT = ADDON_MOD_LTI_COMPONENT;

/** What the site knows of external tools, and how they are launched. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiProvider {
  static readonly COMPONENT = COMPONENT;

  /**
   * Has to stay above the two fields that read it, as class fields are initialized in order.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModLtiLti>(
    'mod_lti_get_ltis_by_courses',
    'ltis',
    COMPONENT,
    `${COMPONENT}:lti:`,
  );

  readonly getLtiCacheKey = this.records.getCacheKey;
  /**
   * Bound because it is called as a member of this provider, and would otherwise get the provider
   * as its this.
   */
  readonly invalidateLti = this.records.invalidate.bind(this.records);

  getLti(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModLtiLti> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /**
   * What a tool has to be sent. Launches are signed for a short time, so a stored answer is only used when the site
   * doesn't answer.
   */
  async getLtiLaunchData(id: number, siteId?: string): Promise<AddonModLtiLaunchData> {
    return (await CoreSites.getSite(siteId)).read(
      'mod_lti_get_tool_launch_data',
      { toolid: id },
      {
        getFromCache: false,
        saveToCache: true,
        emergencyCache: true,
        cacheKey: this.getLtiLaunchDataCacheKey(id),
      },
    );
  }

  /**
   * Reading and invalidating must use the same key, so both take it from here: tool 7 has the
   * component's name followed by ":launch:7".
   */
  getLtiLaunchDataCacheKey(id: number): string {
    return `${COMPONENT}:launch:${id}`;
  }

  async invalidateLtiLaunchData(id: number, siteId?: string): Promise<void> {
    await invalidate(this.getLtiLaunchDataCacheKey(id), siteId);
  }

  /** Whether tools open from the site's own page, in the browser. */
  async shouldLaunchInBrowser(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    // The default changes with the version. From 3.11 on tools open in the browser unless
    // launchViaSite is disabled; before, they open in the app unless openInAppBrowser is disabled.
    // A 3.10 site with nothing disabled therefore gives false, and a 3.11 site true.
    return site.isVersionGreaterEqualThan('3.11')
      ? !this.isLaunchViaSiteDisabledInSite(site)
      : this.isOpenInAppBrowserDisabledInSite(site);
  }

  async isLaunchViaSiteDisabled(siteId?: string): Promise<boolean> {
    return this.isLaunchViaSiteDisabledInSite(await CoreSites.getSite(siteId));
  }

  isLaunchViaSiteDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    // Without a site the result is false, so the option counts as enabled.
    return !!site?.isFeatureDisabled('CoreCourseModuleDelegate_AddonModLti:launchViaSite');
  }

  async isOpenInAppBrowserDisabled(siteId?: string): Promise<boolean> {
    return this.isOpenInAppBrowserDisabledInSite(await CoreSites.getSite(siteId));
  }

  isOpenInAppBrowserDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('CoreCourseModuleDelegate_AddonModLti:openInAppBrowser');
  }

  /** Opens a tool, and has it sent what the site has prepared. */
  async launch(url: string, params: AddonModLtiParam[]): Promise<void> {
    // Checked before anything is written, so a refused address leaves the last launcher page as it
    // was.
    if (!CoreUrlUtils.isHttpURL(url)) throw new CoreError(Translate.instant('addon.mod_lti.errorinvalidlaunchurl'));

    const page = await this.generateLauncher(url, params);
    // On mobile the page is handed over without waiting; elsewhere a failure to open the browser
    // rejects the launch.
    if (CorePlatform.isMobile()) CoreUtils.openInApp(page);
    else await CoreUtils.openInBrowser(page, { originalUrl: url });
  }

  /**
   * Writes the page that launches a tool, in place of the last one, and gives its address. Devices without files get
   * the tool's own.
   */
  async generateLauncher(url: string, params: AddonModLtiParam[]): Promise<string> {
    // The parameters go unused in this case, as there is no page to carry them.
    if (!CoreFile.isAvailable()) return url;
    // Callers need the address of the written file, not its path, since it is opened like any
    // other page.
    return (await CoreFile.writeFile(FORM_PAGE, createLauncherPage(url, params))).toURL();
  }

  async deleteLauncher(): Promise<void> {
    await CoreFile.removeFile(FORM_PAGE);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    // Failures are left to the caller; the helper doesn't await this before it launches the tool.
    await CoreCourseLogHelper.log('mod_lti_view_lti', { ltiid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModLti = makeSingletonProxy(AddonModLtiProvider);

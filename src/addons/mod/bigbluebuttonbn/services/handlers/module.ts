/*
 * Presents bigbluebuttonbn activities in a course and decides whether the app or a site plugin
 * does the work. `isEnabled` makes that decision for the current site and keeps the plugin's
 * handler in a field, which the other methods consult before they delegate or go on with the app's
 * own behaviour. It therefore has to finish before they are called, and to run again when the site
 * changes.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_BBB_MEETING_INFO, ADDON_MOD_BBB_PAGE_NAME } from '../../constants';

const NAME = 'AddonModBBB';

/**
 * Shows video meetings among the activities of a course. On sites that can't tell the app of them, a plugin of the site
 * may do it.
 */
@Injectable({ providedIn: 'root' })
export class AddonModBBBModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_BBB_PAGE_NAME;

  name = NAME;
  modName = 'bigbluebuttonbn';
  override pageName = ADDON_MOD_BBB_PAGE_NAME;
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_OTHER,
  };

  /** What the site's plugin does instead. */
  protected sitePluginHandler?: CoreCourseModuleHandler;

  override async isEnabled(): Promise<boolean> {
    const isSupported = (await CoreSites.getSite()).wsAvailable(ADDON_MOD_BBB_MEETING_INFO);
    // The app's own support comes first, and a plugin is looked up only without it. Assigning
    // undefined is needed too: this object outlives a change of site, and a handler left from the
    // previous one would go on receiving the calls.
    this.sitePluginHandler = isSupported ? undefined : CoreSitePlugins.getModuleHandlerInstance(this.modName);
    // The name follows the handler in use and returns to the app's own when there is no plugin.
    this.name = this.sitePluginHandler?.name ?? NAME;
    return isSupported || !!this.sitePluginHandler;
  }

  override async getData(
    ...params: Parameters<CoreCourseModuleHandler['getData']>
  ): Promise<CoreCourseModuleHandlerData> {
    if (this.sitePluginHandler) return this.sitePluginHandler.getData(...params);
    // Placed after the spread, so that it overrides whatever the base class says about the button.
    return { ...(await super.getData(...params)), showDownloadButton: false };
  }

  override async openActivityPage(...params: Parameters<CoreCourseModuleHandler['openActivityPage']>): Promise<void> {
    await (this.sitePluginHandler
      ? this.sitePluginHandler.openActivityPage(...params)
      : super.openActivityPage(...params));
  }

  async getMainComponent(
    ...params: Parameters<NonNullable<CoreCourseModuleHandler['getMainComponent']>>
  ): Promise<Type<unknown> | undefined> {
    // The method is optional in a handler, so a plugin without it gives undefined and the app's
    // component is not used in its place.
    if (this.sitePluginHandler) return this.sitePluginHandler.getMainComponent?.(...params);
    // Imported on demand, so the components are loaded when an activity is first shown and not
    // together with this handler.
    return (await import('../../components/components.module')).AddonModBBBIndexComponent;
  }
}

export const AddonModBBBModuleHandler = makeSingletonProxy(AddonModBBBModuleHandlerService);

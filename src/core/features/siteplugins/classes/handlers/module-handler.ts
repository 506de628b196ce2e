/*
 * Turns a plugin's activity into a row of the course page and a page of its own. getData builds
 * the row from the schema at once; where a course page method applies, its answer is written into
 * the same data object later, and again when an update event names the activity. Other answers
 * come from the schema or from functions in the script's jsResult, and which of the two wins
 * differs from question to question.
 */
import type { Type } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { SITE_PLUGINS_PAGE, UPDATE_COURSE_CONTENT } from '../../constants';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

type ScriptFunction<Result> = ((...params: unknown[]) => Result) | undefined;

/** A type of activities that a plugin brings. */
export class CoreSitePluginsModuleHandler extends CoreSitePluginsBaseHandler implements CoreCourseModuleHandler {
  readonly pageName = `${SITE_PLUGINS_PAGE}/module`;
  readonly supportedFeatures?: Record<string, unknown>;
  readonly supportsFeature?: (feature: string) => unknown;

  private readonly logger = CoreLogger.getInstance('CoreSitePluginsModuleHandler');

  constructor(
    name: string,
    readonly modName: string,
    private readonly plugin: CoreSitePluginsPlugin,
    private readonly handlerSchema: CoreSitePluginsHandlerData,
    private readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
    this.supportedFeatures = handlerSchema.supportedfeatures;
    const supportsFeature = this.getScriptFunction<unknown>('supportsFeature');
    // Set only when the script has such a function: supportsNoViewLink takes a missing property as
    // the sign to read supportedFeatures instead.
    if (supportsFeature) this.supportsFeature = (feature) => supportsFeature(feature);
  }

  async getData(
    module: CoreCourseModuleData,
    courseId: number,
    _sectionId?: number,
    forCoursePage = false,
  ): Promise<CoreCourseModuleHandlerData> {
    const {
      displaydata,
      method,
      coursepagemethod,
      offlinefunctions = {},
      downloadbutton,
      hascustomcmlistitem = false,
    } = this.handlerSchema;
    const icon = CoreCourse.getModuleIconSrc(module.modname, module.modicon || displaydata?.icon);
    if (this.shouldOnlyDisplayDescription(module, forCoursePage)) {
      const title = module.description ?? '';
      // else the row would show it twice
      module.description = '';
      return { icon, title, a11yTitle: '', class: displaydata?.class };
    }

    // The download button follows the schema's downloadbutton if that is set, even to false;
    // otherwise one offline function is enough to show it.
    const data: CoreCourseModuleHandlerData = {
      title: module.name,
      icon,
      class: displaydata?.class,
      showDownloadButton: downloadbutton ?? Object.keys(offlinefunctions).length > 0,
      hasCustomCmListItem: hascustomcmlistitem,
    };
    if (method) {
      data.action = async (event, tapped, tappedCourseId, options) => {
        event.preventDefault();
        event.stopPropagation();
        await this.openActivityPage(tapped, tappedCourseId, options);
      };
    }
    if (forCoursePage && coursepagemethod && !CoreCourseHelper.isModuleStealth(module)) {
      // Not awaited, so a slow site doesn't hold up the row. The call runs up to its first await
      // before getData goes on, so loading is already true when the data is returned.
      void this.loadCoursePageTemplate(module, courseId, data, coursepagemethod);
      const observer = CoreEvents.on(UPDATE_COURSE_CONTENT, ({ cmId, alreadyFetched }) => {
        // With alreadyFetched the cached answer may be used; otherwise it is invalidated first.
        if (cmId === module.id)
          void this.loadCoursePageTemplate(module, courseId, data, coursepagemethod, !alreadyFetched);
      });
      // Has to be called when the row goes away, or the observer keeps fetching for a row that is
      // gone.
      data.onDestroy = () => observer.off();
    }
    return data;
  }

  /** Whether the activity has no page, so that all there is to it stands in the course. */
  shouldOnlyDisplayDescription(module: CoreCourseModuleData, forCoursePage: boolean): boolean {
    // The plugin's template fills the row here, so the description must not take its place.
    if (forCoursePage && this.handlerSchema.coursepagemethod) return false;
    // The plugin's word wins even when it is false: with false from the plugin and noviewlink true
    // on the module, the result is false.
    return this.supportsNoViewLink() ?? !!module.noviewlink;
  }

  /** Whether activities of the type have no page; nothing when the plugin doesn't say. */
  supportsNoViewLink(): boolean | undefined {
    const { FEATURE_NO_VIEW_LINK } = CoreConstants;
    // Once the script has the function, supportedFeatures is not consulted, even if the function
    // gives no answer.
    const answer = this.supportsFeature
      ? this.supportsFeature(FEATURE_NO_VIEW_LINK)
      : this.supportedFeatures?.[FEATURE_NO_VIEW_LINK];
    return answer === undefined || answer === null ? undefined : !!answer;
  }

  /** Shows in a course what the plugin answers, in place of the activity's name. */
  async loadCoursePageTemplate(
    module: CoreCourseModuleData,
    courseId: number,
    data: CoreCourseModuleHandlerData,
    method: string,
    refresh = false,
  ): Promise<void> {
    const { component } = this.plugin;
    const args = { courseid: courseId, cmid: module.id };
    data.loading = true;
    try {
      if (refresh) await CoreUtils.ignoreErrors(CoreSitePlugins.invalidateContent(component, method, args));
      const { templates } = await CoreSitePlugins.getContent(component, method, args);
      // Replaces the name set by getData; an answer without templates leaves the title empty.
      // Title and description change only after a successful call, so a failed one keeps both.
      data.title = templates[0]?.html ?? '';
      module.description = '';
    } catch (error) {
      this.logger.error('Error calling course page method:', error); // the row keeps the name of the activity
    } finally {
      data.loading = false;
    }
  }

  async getMainComponent(): Promise<Type<unknown> | undefined> {
    return (await import('../../components/components.module')).CoreSitePluginsModuleIndexComponent;
  }

  async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    // A value in the schema, even false, settles it without asking the script; with neither, the
    // answer is false.
    return (
      this.handlerSchema.manualcompletionalwaysshown ??
      !!(await this.getScriptFunction<unknown>('manualCompletionAlwaysShown')?.(module))
    );
  }

  async openActivityPage(
    module: CoreCourseModuleData,
    courseId: number,
    options: CoreNavigationOptions = {},
  ): Promise<void> {
    if (!CoreCourse.moduleHasView(module)) return;
    // Title and module override params of the same name from the caller. Course 5 and activity 42
    // give a path ending in module/5/42.
    const params = { ...options.params, title: module.name, module };
    await CoreNavigator.navigateToSitePath(`${this.pageName}/${courseId}/${module.id}`, { ...options, params });
  }

  /** What the plugin's script answers a question with. */
  private getScriptFunction<Result>(name: string): ScriptFunction<Result> {
    const member = this.initResult?.jsResult?.[name];
    // Called with jsResult as this, so that a script's functions can reach each other through it.
    // Anything but a function counts as missing.
    return typeof member === 'function'
      ? (...params) => member.apply(this.initResult?.jsResult, params) as Result
      : undefined;
  }
}

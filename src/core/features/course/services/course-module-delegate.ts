import { Injectable, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreNavigationOptions } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreDelegateWithDefaults } from '../classes/delegate-with-defaults';
import type { CoreCourseAnyCourse, CoreCourseModuleData } from '../types';
import { CoreCourse } from './course';
import { CoreCourseModuleDefaultHandler } from './handlers/default-module';

/** Adds support for one type of activity. */
export interface CoreCourseModuleHandler extends CoreDelegateHandler {
  /** The type, such as "quiz". */
  modName: string;
  /** First part of the paths of the type's pages, such as "mod_quiz". */
  pageName: string;
  /** The features of the type, by the names in `CoreConstants`, such as `FEATURE_GROUPS`. */
  supportedFeatures?: Record<string, unknown>;
  /** If a handler has this method, it is called and `supportedFeatures` is ignored. */
  supportsFeature?(feature: string): unknown;

  /** @param forCoursePage Whether the activity is shown on the page of its course. */
  getData(
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): Promise<CoreCourseModuleHandlerData> | CoreCourseModuleHandlerData;
  /** The component that shows the activity in a course that consists of this activity only. */
  getMainComponent?(course: CoreCourseAnyCourse, module: CoreCourseModuleData): Promise<Type<unknown> | undefined>;
  displayRefresherInSingleActivity?(): boolean;
  getIconSrc?(module?: CoreCourseModuleData, modicon?: string): Promise<string | undefined> | string | undefined;
  /** Whether the icon is a shape without colours, which the app colours. */
  iconIsShape?(module?: CoreCourseModuleData, modicon?: string): Promise<boolean | undefined> | boolean | undefined;
  openActivityPage(module: CoreCourseModuleData, courseId: number, options?: CoreNavigationOptions): Promise<void>;
  /** Whether there is a button for marking the activity as done even if the course doesn't show the completion. */
  manualCompletionAlwaysShown?(module: CoreCourseModuleData): Promise<boolean>;
}

/** The data with which an activity is shown in a list. */
export interface CoreCourseModuleHandlerData {
  /** Address of the icon. */
  icon?: string;
  /** May contain HTML. */
  title: string;
  /** The title for screen readers. */
  a11yTitle?: string;
  class?: string;
  /** Whether the status of the download is shown; true by default. */
  showDownloadButton?: boolean;
  /** Whether the content of the activity is shown in the list. */
  hasCustomCmListItem?: boolean;
  button?: CoreCourseModuleHandlerButton;
  /** Only the first button is shown, and only if `button` isn't set. */
  buttons?: CoreCourseModuleHandlerButton[];
  loading?: boolean;
  /** Whether a spinner is shown in place of the button. */
  spinner?: boolean;
  /** HTML for a second line, such as the number of unread posts. */
  extraBadge?: string;
  action?(
    event: Event,
    module: CoreCourseModuleData,
    courseId: number,
    options?: CoreNavigationOptions,
  ): Promise<void> | void;
  /** Called each time the status of the download is known or has changed. */
  updateStatus?(status: string): void;
  /** Called when the data are not shown any more. */
  onDestroy?(): void;
}

export interface CoreCourseModuleHandlerButton {
  /** Name of the icon. */
  icon: string;
  /** A text, or the key of one. The title can be inserted as `$a`. */
  label: string;
  hidden?: boolean;
  action(event: Event, module: CoreCourseModuleData, courseId: number): Promise<void> | void;
}

/** Finds the handler for each type of activity, which shows and opens it. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModuleDelegateService extends CoreDelegateWithDefaults<CoreCourseModuleHandler> {
  protected override featurePrefix = 'CoreCourseModuleDelegate_';
  protected override handlerNameProperty = 'modName';
  protected override defaultHandler: CoreCourseModuleHandler = CoreCourseModuleDefaultHandler;

  constructor() {
    super('CoreCourseModuleDelegate');
  }

  /** Name of the enabled handler for a type. Empty for types that the app doesn't support. */
  getHandlerName(modName: string): string {
    return this.getHandler(modName, true)?.name ?? '';
  }

  async getMainComponent(
    course: CoreCourseAnyCourse,
    module: CoreCourseModuleData,
  ): Promise<Type<unknown> | undefined> {
    try {
      return await this.executeFunctionOnEnabled<Promise<Type<unknown> | undefined>>(
        module.modname,
        'getMainComponent',
        [course, module],
      );
    } catch (error) {
      this.logger.error('Error getting main component', error);
      return undefined;
    }
  }

  async getModuleDataFor(
    modName: string,
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): Promise<CoreCourseModuleHandlerData | undefined> {
    const data = await this.executeFunctionOnEnabled<Promise<CoreCourseModuleHandlerData>>(modName, 'getData', [
      module,
      courseId,
      sectionId,
      forCoursePage,
    ]);
    if (data) data.showDownloadButton ??= true;
    return data;
  }

  async openActivityPage(
    modName: string,
    module: CoreCourseModuleData,
    courseId: number,
    options?: CoreNavigationOptions,
  ): Promise<void> {
    await this.executeFunctionOnEnabled<Promise<void>>(modName, 'openActivityPage', [module, courseId, options]);
  }

  /** Whether the site has switched a type off in the app. */
  async isModuleDisabled(modName: string, siteId?: string): Promise<boolean> {
    return this.isModuleDisabledInSite(modName, await CoreSites.getSite(siteId));
  }

  /**
   * Whether the site has switched a type off. Answers false for types that the app doesn't know, as these count as
   * unsupported.
   */
  isModuleDisabledInSite(modName: string, site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    const handler = this.getHandler(modName);
    return !!handler && (!site || this.isFeatureDisabled(handler, site));
  }

  displayRefresherInSingleActivity(modName: string): boolean {
    return !!this.executeFunctionOnEnabled<boolean>(modName, 'displayRefresherInSingleActivity');
  }

  async getModuleIconSrc(modName: string, modicon?: string, module?: CoreCourseModuleData): Promise<string> {
    const icon = await this.executeFunctionOnEnabled<Promise<string | undefined>>(modName, 'getIconSrc', [
      module,
      modicon,
    ]);
    return icon ?? CoreCourse.getModuleIconSrc(modName, modicon) ?? '';
  }

  async moduleIconIsShape(
    modName: string,
    modicon?: string,
    module?: CoreCourseModuleData,
  ): Promise<boolean | undefined> {
    return this.executeFunctionOnEnabled<Promise<boolean | undefined>>(modName, 'iconIsShape', [module, modicon]);
  }

  /** The value that a type has for one of its features. */
  supportsFeature<T>(modName: string, feature: string, defaultValue: T): T {
    const handler = this.getHandler(modName, true);
    const answer = handler?.supportsFeature ? handler.supportsFeature(feature) : handler?.supportedFeatures?.[feature];
    return (answer as T | undefined) ?? defaultValue;
  }

  async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return !!(await this.executeFunctionOnEnabled<Promise<boolean>>(module.modname, 'manualCompletionAlwaysShown', [
      module,
    ]));
  }
}

export const CoreCourseModuleDelegate = makeSingletonProxy(CoreCourseModuleDelegateService);

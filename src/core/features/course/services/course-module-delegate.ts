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

/** Brings one type of activity to the app. */
export interface CoreCourseModuleHandler extends CoreDelegateHandler {
  /** The type, such as "quiz". */
  modName: string;
  /** First part of the path of the type's pages, such as "mod_quiz". */
  pageName: string;
  /** What the type can do, by the names in `CoreConstants`: `FEATURE_GROUPS` and so on. */
  supportedFeatures?: Record<string, unknown>;
  /** Asked instead of `supportedFeatures`. */
  supportsFeature?(feature: string): unknown;

  /** @param forCoursePage Whether the activity is shown among the contents of its course. */
  getData(
    module: CoreCourseModuleData, courseId: number, sectionId?: number, forCoursePage?: boolean,
  ): Promise<CoreCourseModuleHandlerData> | CoreCourseModuleHandlerData;
  /** The component that shows the activity in a course that consists of nothing else. */
  getMainComponent?(course: CoreCourseAnyCourse, module: CoreCourseModuleData): Promise<Type<unknown> | undefined>;
  displayRefresherInSingleActivity?(): boolean;
  getIconSrc?(module?: CoreCourseModuleData, modicon?: string): Promise<string | undefined> | string | undefined;
  /** Whether the icon is a shape to be coloured, not a picture. */
  iconIsShape?(module?: CoreCourseModuleData, modicon?: string): Promise<boolean | undefined> | boolean | undefined;
  openActivityPage(module: CoreCourseModuleData, courseId: number, options?: CoreNavigationOptions): Promise<void>;
  /** Whether the button to mark the activity as done is shown even where the course page hides it. */
  manualCompletionAlwaysShown?(module: CoreCourseModuleData): Promise<boolean>;
}

/** How to show an activity in a list. */
export interface CoreCourseModuleHandlerData {
  /** Address of the icon. */
  icon?: string;
  /** May hold HTML. */
  title: string;
  /** What assistive technology reads instead of the title. */
  a11yTitle?: string;
  class?: string;
  /** Whether to show how far the download is. True when absent. */
  showDownloadButton?: boolean;
  /** Whether the activity shows its content in the list itself. */
  hasCustomCmListItem?: boolean;
  button?: CoreCourseModuleHandlerButton;
  /** Only the first one is shown, and only without `button`. */
  buttons?: CoreCourseModuleHandlerButton[];
  loading?: boolean;
  /** Whether something spins in the place of the button. */
  spinner?: boolean;
  /** HTML for a further line, like the number of unread posts. */
  extraBadge?: string;
  action?(event: Event, module: CoreCourseModuleData, courseId: number, options?: CoreNavigationOptions): Promise<void> | void;
  /** Told each time the state of the download becomes known. */
  updateStatus?(status: string): void;
  /** Called when the list goes away. */
  onDestroy?(): void;
}

export interface CoreCourseModuleHandlerButton {
  /** Name of the icon. */
  icon: string;
  /** A text, or its key. The text gets the title as `$a`. */
  label: string;
  hidden?: boolean;
  action(event: Event, module: CoreCourseModuleData, courseId: number): Promise<void> | void;
}

/** Knows how to show and open each type of activity. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModuleDelegateService extends CoreDelegateWithDefaults<CoreCourseModuleHandler> {
  protected override featurePrefix = 'CoreCourseModuleDelegate_';
  protected override handlerNameProperty = 'modName';
  protected override defaultHandler: CoreCourseModuleHandler = CoreCourseModuleDefaultHandler;

  constructor() {
    super('CoreCourseModuleDelegate');
  }

  /** Name of the enabled handler for a type; empty for types that the app does not support. */
  getHandlerName(modName: string): string {
    return this.getHandler(modName, true)?.name ?? '';
  }

  async getMainComponent(course: CoreCourseAnyCourse, module: CoreCourseModuleData): Promise<Type<unknown> | undefined> {
    try {
      return await this.executeFunctionOnEnabled<Promise<Type<unknown> | undefined>>(module.modname, 'getMainComponent', [course, module]);
    } catch (error) {
      this.logger.error('Error getting main component', error);
      return undefined;
    }
  }

  async getModuleDataFor(
    modName: string, module: CoreCourseModuleData, courseId: number, sectionId?: number, forCoursePage?: boolean,
  ): Promise<CoreCourseModuleHandlerData | undefined> {
    const data = await this.executeFunctionOnEnabled<Promise<CoreCourseModuleHandlerData>>(
      modName, 'getData', [module, courseId, sectionId, forCoursePage],
    );
    if (data) data.showDownloadButton ??= true;
    return data;
  }

  async openActivityPage(modName: string, module: CoreCourseModuleData, courseId: number, options?: CoreNavigationOptions): Promise<void> {
    await this.executeFunctionOnEnabled<Promise<void>>(modName, 'openActivityPage', [module, courseId, options]);
  }

  /** Whether a site has switched a type off. */
  async isModuleDisabled(modName: string, siteId?: string): Promise<boolean> {
    return this.isModuleDisabledInSite(modName, await CoreSites.getSite(siteId));
  }

  /** False for types that the app does not know: those are unsupported. */
  isModuleDisabledInSite(modName: string, site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    const handler = this.getHandler(modName);
    return !!handler && (!site || this.isFeatureDisabled(handler, site));
  }

  displayRefresherInSingleActivity(modName: string): boolean {
    return !!this.executeFunctionOnEnabled<boolean>(modName, 'displayRefresherInSingleActivity');
  }

  async getModuleIconSrc(modName: string, modicon?: string, module?: CoreCourseModuleData): Promise<string> {
    const icon = await this.executeFunctionOnEnabled<Promise<string | undefined>>(modName, 'getIconSrc', [module, modicon]);
    return icon ?? CoreCourse.getModuleIconSrc(modName, modicon) ?? '';
  }

  async moduleIconIsShape(modName: string, modicon?: string, module?: CoreCourseModuleData): Promise<boolean | undefined> {
    return this.executeFunctionOnEnabled<Promise<boolean | undefined>>(modName, 'iconIsShape', [module, modicon]);
  }

  /** What a type says of one of its features. */
  supportsFeature<T>(modName: string, feature: string, defaultValue: T): T {
    const handler = this.getHandler(modName, true);
    const answer = handler?.supportsFeature ? handler.supportsFeature(feature) : handler?.supportedFeatures?.[feature];
    return answer as T | undefined ?? defaultValue;
  }

  async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return !!await this.executeFunctionOnEnabled<Promise<boolean>>(module.modname, 'manualCompletionAlwaysShown', [module]);
  }
}

export const CoreCourseModuleDelegate = makeSingletonProxy(CoreCourseModuleDelegateService);

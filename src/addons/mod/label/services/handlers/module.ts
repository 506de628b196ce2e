/*
 * Describes labels to the course. A label has no page or icon, so its text becomes the title of
 * the row and the remaining methods report that there is nothing else to open or show.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows labels in a course: their whole content, between the activities. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  name = 'AddonModLabel';
  modName = 'label';
  /**
   * The order matters: entries after the spread override the shared ones, so views don't count
   * towards completion here.
   */
  supportedFeatures = {
    ...RESOURCE_FEATURES,
    [CoreConstants.FEATURE_IDNUMBER]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: false,
    [CoreConstants.FEATURE_NO_VIEW_LINK]: true,
  };

  /**
   * Changes the module it is given: a description 'Hello' becomes the title and is then emptied. A
   * second call with the same object would give an empty title.
   */
  override async getData(module: CoreCourseModuleData): Promise<CoreCourseModuleHandlerData> {
    const title = module.description ?? '';
    // else the row would show it twice
    module.description = '';
    return { icon: '', title, a11yTitle: '', class: 'addon-mod-label-handler', hasCustomCmListItem: true };
  }

  override getIconSrc(): string {
    return '';
  }

  /**
   * No component, because the text is already shown in full in the course.
   */
  async getMainComponent(): Promise<Type<unknown> | undefined> {
    return undefined;
  }

  /** There is no page on which a label could be marked as done. */
  async manualCompletionAlwaysShown(): Promise<boolean> {
    return true;
  }
}

export const AddonModLabelModuleHandler = makeSingletonProxy(AddonModLabelModuleHandlerService);

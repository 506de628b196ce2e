import { Injectable, type Type } from '@angular/core';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import type {
  CoreCourseModuleHandler,
  CoreCourseModuleHandlerData,
} from '@/core/features/course/services/course-module-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FOLDER_PAGE_NAME } from '../../constants';

/** What the site puts into the description of a folder that it shows on the course page itself. */
const SITE_PARTS = '.foldertree, .folderbuttons, .tertiary-navigation';

/** Shows folders among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_FOLDER_PAGE_NAME;

  name = 'AddonModFolder';
  modName = 'folder';
  override pageName = ADDON_MOD_FOLDER_PAGE_NAME;
  supportedFeatures = RESOURCE_FEATURES;

  override async getData(
    ...params: Parameters<CoreCourseModuleHandler['getData']>
  ): Promise<CoreCourseModuleHandlerData> {
    const [module] = params;
    if (module.description) {
      const description = CoreDomUtils.convertToElement(module.description);
      description.querySelectorAll(SITE_PARTS).forEach((part) => part.remove());
      module.description = description.innerHTML;
    }
    return {
      ...(await super.getData(...params)),
      // On the site, a folder whose files are listed on the course page has no page of its own. In the app, it has one.
      action: async (_event, tapped, courseId, options = {}) => {
        await CoreNavigator.navigateToSitePath(`${ADDON_MOD_FOLDER_PAGE_NAME}/${courseId}/${tapped.id}`, {
          ...options,
          params: { ...options.params, module: tapped },
        });
      },
    };
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModFolderIndexComponent;
  }
}

export const AddonModFolderModuleHandler = makeSingletonProxy(AddonModFolderModuleHandlerService);

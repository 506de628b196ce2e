import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { makeSingletonProxy } from '@/core/singletons';
import { CORE_TAG_PAGE_NAME } from '../../constants';
import { CoreTag } from '../tag';

/** Offers the tags of the site in the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreTagMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = CORE_TAG_PAGE_NAME;

  name = 'CoreTag';
  priority = 400;

  async isEnabled(): Promise<boolean> {
    if (!(await CoreTag.areTagsAvailable())) return false;
    // if the site has no collections of tags, there is nothing to show
    return CoreTag.getTagCollections().then(
      () => true,
      () => false,
    );
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return { icon: 'fas-tags', title: 'core.tag.tags', page: CORE_TAG_PAGE_NAME, class: 'core-tag-search-handler' };
  }
}

export const CoreTagMainMenuHandler = makeSingletonProxy(CoreTagMainMenuHandlerService);

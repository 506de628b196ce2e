/*
 * Describes the global search block as a title that links to the search page. Whether the block is
 * available is left to the search service, while the context decides on the title and on what the
 * search is told.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { CoreSearchGlobalSearch } from '@/core/features/search/services/global-search';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the search of the whole site. */
@Injectable({ providedIn: 'root' })
export class AddonBlockGlobalSearchHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockGlobalSearch';
  override blockName = 'globalsearch';

  override async isEnabled(): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabled();
  }

  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    // In a course with id 7 the title is the general one for searching and the link carries
    // courseId 7. In any other context the id is left out, as it wouldn't be that of a course.
    const isCourse = contextLevel === 'course';
    return {
      title: isCourse ? 'core.search' : 'addon.block_globalsearch.pluginname',
      class: 'addon-block-globalsearch',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'search',
      linkParams: isCourse ? { courseId: instanceId } : {},
    };
  }
}

export const AddonBlockGlobalSearchHandler = makeSingletonProxy(AddonBlockGlobalSearchHandlerService);

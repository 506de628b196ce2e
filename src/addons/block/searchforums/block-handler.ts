/*
 * Offers a link to the forum search of a course, shown as a block with nothing but a title.
 * isEnabled decides whether the site can search forums at all, and getDisplayData whether the
 * place of the block gives a course to search in.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { CoreSearchGlobalSearch } from '@/core/features/search/services/global-search';
import { makeSingletonProxy } from '@/core/singletons';

/**
 * Ids of the search areas that cover forums. One of them is enough to enable the block.
 */
const FORUM_AREAS = ['mod_forum-activity', 'mod_forum-post'];

/** Leads to the search in the forums of a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSearchForumsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockSearchForums';
  override blockName = 'search_forums';

  override async isEnabled(): Promise<boolean> {
    // The areas are asked for only when global search is enabled, which saves that call on other
    // sites.
    if (!(await CoreSearchGlobalSearch.isEnabled())) return false;
    return (await CoreSearchGlobalSearch.getSearchAreas()).some(({ id }) => FORUM_AREAS.includes(id));
  }

  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    // The instance id is used as a course id below, which holds in a course context only. A block
    // in context "user" with id 3 gives no display data, while "course" with id 7 links to the
    // search with courseId 7.
    if (contextLevel !== 'course') return undefined;
    return {
      title: 'addon.block_searchforums.pluginname',
      class: 'addon-block-search-forums',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'forum/search',
      linkParams: { courseId: instanceId },
    };
  }
}

export const AddonBlockSearchForumsHandler = makeSingletonProxy(AddonBlockSearchForumsHandlerService);

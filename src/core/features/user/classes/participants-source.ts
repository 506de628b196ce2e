/*
 * Feeds the participant list page by page, either with all participants of a course or with those
 * a search finds. The course and the query are fixed when the source is created, and the source
 * id, the query parameters and the loading of pages build on them. A null query stands for the
 * full list.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { PARTICIPANTS_LIST_LIMIT } from '../constants';
import { CoreUser } from '../services/user';
import type { CoreUserParticipant } from '../types';

/** The participants of a course, or those whom a search has found. */
export class CoreUserParticipantsSource extends CoreRoutedItemsManagerSource<CoreUserParticipant> {
  constructor(
    readonly COURSE_ID: number,
    readonly SEARCH_QUERY: string | null = null,
  ) {
    super();
  }

  static getSourceId(courseId: number, searchQuery: string | null = null): string {
    return `participants-${courseId}-${searchQuery ?? '__empty__'}`;
  }

  override getItemPath({ id }: CoreUserParticipant): string {
    return String(id);
  }

  override getItemQueryParams(): CoreNavigationParams {
    return { search: this.SEARCH_QUERY };
  }

  protected override getPageLength(): number {
    return PARTICIPANTS_LIST_LIMIT;
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<CoreUserParticipant>> {
    const { COURSE_ID: courseId, SEARCH_QUERY: search } = this;
    // The two calls count differently: the full list takes an offset, so page 2 starts at 2 * 50 =
    // 100, while the search takes the page number itself.
    const { participants, canLoadMore } =
      search === null
        ? await CoreUser.getParticipants(courseId, page * PARTICIPANTS_LIST_LIMIT, PARTICIPANTS_LIST_LIMIT)
        : await CoreUser.searchParticipants(courseId, search, true, page, PARTICIPANTS_LIST_LIMIT);
    return { items: participants, hasMoreItems: canLoadMore };
  }
}

import { type AfterViewInit, Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSearchPageBase } from '../../classes/search-page';
import { CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED } from '../../constants';
import type { CoreSearchGlobalSearchResult } from '../../types';

/** Searches the whole site, or one course. */
@Component({ selector: 'page-core-search-global-search', templateUrl: './global-search.html', standalone: false })
export class CoreSearchGlobalSearchPage extends CoreSearchPageBase implements OnInit, AfterViewInit, OnDestroy {
  override searchAreaId = 'CoreSearchGlobalSearch';
  /** The course to search in. */
  courseId?: number;

  private readonly route = inject(ActivatedRoute);
  private readonly filtersObserver = CoreEvents.on(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, (filters) => {
    if (this.isInFront()) this.resultsSource.setFilters(filters); // other tabs may hold searches of their own
  });

  ngOnInit(): void {
    const { route } = this;
    this.loadSearchBanner();
    this.courseId = CoreNavigator.getRouteNumberParam('courseId', { route }) || undefined;
    this.initialQuery = CoreNavigator.getRouteParam('query', { route }) ?? '';
    if (this.courseId) this.resultsSource.setFilters({ courseIds: [this.courseId] });
  }

  ngAfterViewInit(): void {
    if (this.initialQuery) void this.search(this.initialQuery);
  }

  ngOnDestroy(): void {
    this.filtersObserver.off();
  }

  async openFilters(): Promise<void> {
    const { resultsSource } = this;
    const { CoreSearchGlobalSearchFiltersComponent } = await import('../../components/filters/filters.module');
    await CoreDomUtils.openSideModal({
      component: CoreSearchGlobalSearchFiltersComponent,
      componentProps: { hideCourses: !!this.courseId, filters: resultsSource.getFilters() },
    });
    if (resultsSource.hasEmptyQuery() || !resultsSource.isDirty()) return;

    this.loadMoreError = null;
    await CoreDomUtils.showOperationModals('core.searching', true, () => resultsSource.reload());
  }

  async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await CoreSites.visitLink(url);
  }

  /** Also while the filters lie over it. */
  private isInFront(): boolean {
    return CoreNavigator.isCurrent(CoreNavigator.getRouteFullPath(this.route.snapshot));
  }
}

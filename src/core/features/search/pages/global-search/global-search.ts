import { type AfterViewInit, ChangeDetectorRef, Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSearchPageBase } from '../../classes/search-page';
import { CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED } from '../../constants';
import type { CoreSearchGlobalSearchResult } from '../../types';

const AREA_ID = 'CoreSearchGlobalSearch';

/** Searches the whole site, or one course. */
@Component({ selector: 'page-core-search-global-search', templateUrl: './global-search.html', standalone: false })
export class CoreSearchGlobalSearchPage extends CoreSearchPageBase implements OnInit, AfterViewInit, OnDestroy {
  override searchAreaId?: string = AREA_ID;
  /** Id of the course in which the user searches; undefined for the whole site. */
  courseId?: number;

  private readonly route = inject(ActivatedRoute);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private paramsSubscription?: Subscription;
  private readonly filtersObserver = CoreEvents.on(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, (filters) => {
    // other tabs of the main menu may have a search with its own filters
    if (this.isInFront()) this.resultsSource.setFilters(filters);
  });

  ngOnInit(): void {
    this.loadSearchBanner();
    this.readParams(this.route.snapshot.queryParams);
    this.paramsSubscription = CoreNavigator.watchParams(this.route)
      .pipe(skip(1))
      .subscribe((params) => {
        this.beginAnew(params);
      });
  }

  ngAfterViewInit(): void {
    if (this.initialQuery) void this.search(this.initialQuery);
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.filtersObserver.off();
  }

  async openFilters(): Promise<void> {
    const { resultsSource } = this;
    const { CoreSearchGlobalSearchFiltersComponent } = await import('../../components/filters/filters');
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

  private readParams(params: Params): void {
    this.courseId = CoreNavigator.getRouteNumberParam('courseId', { params }) || undefined;
    this.initialQuery = CoreNavigator.getRouteParam('query', { params }) ?? '';
    this.resultsSource.setFilters(this.courseId ? { courseIds: [this.courseId] } : {});
  }

  /**
   * When a search in a course is opened after one on the whole site, or the other way round, this page stays and only
   * its parameters change.
   */
  private beginAnew(params: Params): void {
    this.clearSearch();
    this.readParams(params);
    // removes the search field, so that it is created again
    this.searchAreaId = undefined;
    this.changeDetector.detectChanges();
    this.searchAreaId = AREA_ID;
    if (this.initialQuery) void this.search(this.initialQuery);
  }

  /** Whether this page is the current one. That is also so while the filters are open in front of it. */
  private isInFront(): boolean {
    return CoreNavigator.isCurrent(CoreNavigator.getRouteFullPath(this.route.snapshot));
  }
}

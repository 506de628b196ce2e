import { Directive } from '@angular/core';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreSearchGlobalSearch, type CoreSearchGlobalSearchFilters } from '../services/global-search';
import type { CoreSearchGlobalSearchResult } from '../types';
import { CoreSearchGlobalSearchResultsSource } from './global-search-results-source';

/**
 * Base of the pages that use the site's own search. Their templates have `<core-search-frame [page]="this">` as their
 * content.
 */
@Directive()
export abstract class CoreSearchPageBase {
  /** Name under which the texts of earlier searches are stored. The search field only appears when this is set. */
  searchAreaId?: string;
  /** The first text of the search field. */
  initialQuery = '';
  /** Whether the results show the name of their course. */
  showCourse = true;
  /** A text that the site shows above the search. */
  searchBanner: string | null = null;
  loadMoreError: string | null = null;
  readonly resultsSource = new CoreSearchGlobalSearchResultsSource('', {});

  async search(query: string): Promise<void> {
    const { resultsSource } = this;
    this.loadMoreError = null;
    resultsSource.setQuery(query);
    if (resultsSource.hasEmptyQuery()) return;

    await CoreDomUtils.showOperationModals('core.searching', true, async () => {
      // read now, as the user may change the filters while the results are loading
      const filters = resultsSource.getFilters();
      await resultsSource.reload();
      // not awaited, as nothing depends on it
      void this.logSearch(query, filters);
    });
  }

  clearSearch(): void {
    this.loadMoreError = null;
    this.resultsSource.setQuery('');
    this.resultsSource.reset();
  }

  /** @param done Called when the results were read, or could not be. */
  async loadMoreResults(done: () => void): Promise<void> {
    this.loadMoreError = null;
    try {
      await this.resultsSource.load();
    } catch (error) {
      this.loadMoreError = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.error');
    } finally {
      done();
    }
  }

  /** Opens a result. */
  abstract visitResult(result: CoreSearchGlobalSearchResult): Promise<void>;

  protected loadSearchBanner(): void {
    const { searchbanner, searchbannerenable } = CoreSites.getRequiredCurrentSite().getStoredConfig() ?? {};
    this.searchBanner = (CoreUtils.isTrueOrOne(searchbannerenable) && searchbanner?.trim()) || null;
  }

  private async logSearch(query: string, filters: CoreSearchGlobalSearchFilters): Promise<void> {
    // if the site can't be told, the results are shown all the same
    await CoreUtils.ignoreErrors(CoreSearchGlobalSearch.logViewResults(query, filters));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_search_view_results',
      name: Translate.instant('core.search.globalsearch'),
      data: { query, filters: JSON.stringify(filters) },
      url: CoreUrlUtils.addParamsToUrl('/search/index.php', { q: query }),
    });
  }
}

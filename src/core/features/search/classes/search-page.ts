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

/** Base of the pages that ask the site's own search. Their templates put `<core-search-frame [page]="this">` into the content. */
@Directive()
export abstract class CoreSearchPageBase {
  /** Where the texts that were looked for are remembered. The field to search with comes once it is known. */
  searchAreaId?: string;
  /** What the field holds when it comes. */
  initialQuery = '';
  /** Whether results name their course. */
  showCourse = true;
  /** What the site says about searching. */
  searchBanner: string | null = null;
  loadMoreError: string | null = null;
  readonly resultsSource = new CoreSearchGlobalSearchResultsSource('', {});

  async search(query: string): Promise<void> {
    const { resultsSource } = this;
    this.loadMoreError = null;
    resultsSource.setQuery(query);
    if (resultsSource.hasEmptyQuery()) return;

    await CoreDomUtils.showOperationModals('core.searching', true, async () => {
      const filters = resultsSource.getFilters(); // the next search may have others before this one has ended
      await resultsSource.reload();
      void this.logSearch(query, filters); // nobody waits for it
    });
  }

  clearSearch(): void {
    this.loadMoreError = null;
    this.resultsSource.setQuery('');
    this.resultsSource.reset();
  }

  /** @param done To be called when there is an answer, or a failure. */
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

  /** Opens what was found. */
  abstract visitResult(result: CoreSearchGlobalSearchResult): Promise<void>;

  protected loadSearchBanner(): void {
    const { searchbanner, searchbannerenable } = CoreSites.getRequiredCurrentSite().getStoredConfig() ?? {};
    this.searchBanner = CoreUtils.isTrueOrOne(searchbannerenable) && searchbanner?.trim() || null;
  }

  private async logSearch(query: string, filters: CoreSearchGlobalSearchFilters): Promise<void> {
    await CoreUtils.ignoreErrors(CoreSearchGlobalSearch.logViewResults(query, filters)); // the results are there all the same
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_search_view_results',
      name: Translate.instant('core.search.globalsearch'),
      data: { query, filters: JSON.stringify(filters) },
      url: CoreUrlUtils.addParamsToUrl('/search/index.php', { q: query }),
    });
  }
}

import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreSearchGlobalSearchResultsSource } from '@/core/features/search/classes/global-search-results-source';
import { CoreSearchGlobalSearch, type CoreSearchGlobalSearchResult } from '@/core/features/search/services/global-search';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModForum } from '../../services/forum';
import type { AddonModForumRecord } from '../../types';

const POSTS = 'mod_forum-post', FORUMS = 'mod_forum-activity';

/** Looks for posts in a forum, or in all forums of a course. */
@Component({ selector: 'page-addon-mod-forum-search', templateUrl: './search.html', styleUrl: './search.scss', standalone: false })
export class AddonModForumSearchPage implements OnInit {
  forum?: AddonModForumRecord;
  /** What the site says about searching. */
  searchBanner: string | null = null;
  /** Where the texts that were looked for are remembered. */
  searchAreaId?: string;
  readonly resultsSource = new CoreSearchGlobalSearchResultsSource('', {});
  loadMoreError: string | null = null;

  private readonly ready = new CorePromisedValue<void>();
  private readonly route = inject(ActivatedRoute);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      const site = CoreSites.getRequiredCurrentSite(), { searchbanner, searchbannerenable } = site.getStoredConfig() ?? {};
      if (CoreUtils.isTrueOrOne(searchbannerenable)) this.searchBanner = searchbanner?.trim() || null;

      const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route }), forumId = CoreNavigator.getRouteNumberParam('forumId', { route });
      this.searchAreaId = `AddonModForumSearch-${courseId}${forumId ? `-${forumId}` : ''}`;
      if (forumId) {
        this.forum = await AddonModForum.getForumById(courseId, forumId);
        const { contextid } = await CoreCourse.getModule(this.forum.cmid, courseId);
        this.resultsSource.setFilters({ courseIds: [courseId], searchAreaIds: [POSTS], ...contextid && { contextIds: [contextid] } });
      } else {
        this.resultsSource.setFilters({ courseIds: [courseId], searchAreaIds: [FORUMS, POSTS] });
      }
      this.ready.resolve();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
    }
  }

  async search(query: string): Promise<void> {
    await this.ready;
    const { resultsSource } = this;
    resultsSource.setQuery(query);
    if (resultsSource.hasEmptyQuery()) return;

    await CoreDomUtils.showOperationModals('core.searching', true, async () => {
      await resultsSource.reload();
      const filters = resultsSource.getFilters();
      await CoreUtils.ignoreErrors(CoreSearchGlobalSearch.logViewResults(query, filters));
      await CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_search_view_results',
        name: Translate.instant('core.search.globalsearch') as string,
        data: { query, filters: JSON.stringify(filters) },
        url: CoreUrlUtils.addParamsToUrl('/search/index.php', { q: query }),
      });
    });
  }

  clearSearch(): void {
    this.loadMoreError = null;
    this.resultsSource.setQuery('');
    this.resultsSource.reset();
  }

  async loadMoreResults(done: () => void): Promise<void> {
    this.loadMoreError = null;
    try {
      await this.resultsSource.load();
    } catch (error) {
      this.loadMoreError = CoreTextUtils.getErrorMessageFromError(error) || Translate.instant('core.error') as string;
    } finally {
      done();
    }
  }

  async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await CoreContentLinksHelper.handleLink(url);
  }
}

/*
 * Shows a cloud of tags for one collection or for all, narrowed by a search text. The route
 * parameters and searchTags both set collectionId and query, and the fetching methods read those
 * two fields, so they have to be set before a fetch starts. An answer becomes the cloud only while
 * the fields still hold the values it was asked with. Plain views and searches are logged
 * separately, once their data has arrived.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreTag } from '../../services/tag';
import type { CoreTagCloud, CoreTagCloudTag, CoreTagCollection } from '../../types';

const FAILED = 'Error loading tags.';

/** Searches the tags of the site. Tags that are used more often are larger. */
@Component({
  selector: 'page-core-tag-search',
  templateUrl: './search.html',
  styleUrl: './search.scss',
  standalone: false,
})
export class CoreTagSearchPage implements OnInit, OnDestroy {
  /** 0 for all collections. */
  collectionId = 0;
  query = '';
  loaded = false;
  searching = false;
  collections: CoreTagCollection[] = [];
  cloud?: CoreTagCloud;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  /**
   * Runs at most once in the life of the page, so neither a refresh nor new route parameters log
   * the plain view again.
   */
  private readonly logView = CoreTime.once(() => this.logTags('/tag/search.php'));
  /**
   * Does nothing until searchTags replaces it, because fetchCloud also calls it for clouds loaded
   * from the route parameters.
   */
  private logSearch = (): void => undefined;

  ngOnInit(): void {
    new CoreMainMenuDeepLinkManager().treatLink();
    // When a link leads to another search, this page stays and only its parameters change.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => void this.open(params));
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  async refreshData(refresher?: CoreRefresher): Promise<void> {
    // The arguments have to give the same cache key as in fetchCloud: collection 2 with "R" gives
    // CoreTag:cloud:2:0:name:R:0:0:1 in both places.
    await CoreUtils.allPromisesIgnoringErrors([
      CoreTag.invalidateTagCollections(),
      CoreTag.invalidateTagCloud(this.collectionId, undefined, undefined, this.query),
    ]);
    // Errors are shown inside fetchData and not thrown on, so the refresher is completed after a
    // failure too.
    await this.fetchData();
    refresher?.complete();
  }

  async searchTags(query: string, collectionId = this.collectionId): Promise<void> {
    this.searching = true;
    this.query = query;
    this.collectionId = collectionId;
    // Runs when the cloud arrives, so a failed search is not logged yet, and a refresh does not
    // log it twice. An empty text does not count as a search.
    this.logSearch = CoreTime.once(() => {
      if (!query) return;
      const params = { query, tc: collectionId, go: Translate.instant('core.search') };
      this.logTags(CoreUrlUtils.addParamsToUrl('/tag/search.php', params));
    });
    CoreApp.closeKeyboard();
    try {
      await this.fetchCloud();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, FAILED);
    } finally {
      this.searching = false;
    }
  }

  async openTag({ viewurl }: CoreTagCloudTag): Promise<void> {
    await CoreContentLinksHelper.handleLink(viewurl);
  }

  private async open(params: Params): Promise<void> {
    this.collectionId = CoreNavigator.getRouteNumberParam('collectionId', { params }) ?? 0;
    this.query = CoreNavigator.getRouteParam('query', { params }) ?? '';
    this.loaded = false;
    await this.fetchData();
    this.loaded = true;
  }

  private async fetchData(): Promise<void> {
    try {
      // Both requests run at the same time, and one that succeeds keeps its result even if the
      // other fails.
      await Promise.all([this.fetchCollections(), this.fetchCloud()]);
      if (!this.query) this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, FAILED);
    }
  }

  private async fetchCollections(): Promise<void> {
    this.collections = (await CoreTag.getTagCollections()).map((collection) => ({
      ...collection,
      name: collection.name || (collection.isdefault ? Translate.instant('core.tag.defautltagcoll') : ''),
    }));
  }

  private async fetchCloud(): Promise<void> {
    // Copied before waiting, to compare later: if "a" is answered after "b" was searched, query
    // holds "b" and the answer for "a" is dropped.
    const { collectionId, query } = this;
    const cloud = await CoreTag.getTagCloud(collectionId, undefined, undefined, query);
    // the user has started another search meanwhile
    if (collectionId !== this.collectionId || query !== this.query) return;
    this.cloud = cloud;
    this.logSearch();
  }

  private logTags(url: string): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_tag_get_tag_cloud',
      name: Translate.instant('core.tag.searchtags'),
      data: { category: 'tag' },
      url,
    });
  }
}

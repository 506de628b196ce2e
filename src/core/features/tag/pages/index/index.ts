import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { type CoreTagIndexParams, invalidateTagIndex, readTagIndex, readTagIndexParams } from '../../classes/tag-index';
import { CoreTagAreaDelegate } from '../../services/tag-area-delegate';
import type { CoreTagIndex } from '../../types';

/** A kind of items that have the tag. */
export interface CoreTagIndexAreaEntry {
  id: number;
  componentName: string;
  itemType: string;
  nameKey: string;
  /** The first items of this kind. */
  items: unknown[];
  canLoadMore: boolean;
  /** The number of items, such as "5+". */
  badge: string;
}

/** Lists the kinds of items that have a tag. */
@Component({ selector: 'page-core-tag-index', templateUrl: './index.html', standalone: false })
export class CoreTagIndexPage implements OnInit, OnDestroy {
  params!: CoreTagIndexParams;
  loaded = false;
  /** Whether there are items that the app can't show. */
  hasUnsupportedAreas = false;
  areas: CoreTagIndexAreaEntry[] = [];
  /** Whether the items could not be read. */
  hasFailed = false;
  /** Id of the kind that is shown beside the list on a tablet. */
  selectedAreaId?: number;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private readonly logView = CoreTime.once(() => this.performLogView());

  ngOnInit(): void {
    // When the user taps another tag on one of the items, this page opens again with other parameters.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => void this.showTag(params));
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  async refreshData(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(invalidateTagIndex(this.params));
    await this.fetchAreas();
    refresher?.complete();
    await this.openFirstArea();
  }

  async openArea({ id, nameKey, componentName, itemType, items, canLoadMore }: CoreTagIndexAreaEntry): Promise<void> {
    if (id === this.selectedAreaId) return;
    if (CoreScreen.isTablet) this.selectedAreaId = id;

    const path = CoreNavigator.isCurrentPathInTablet('**/tag/index/index-area') ? '../index-area' : 'index-area';
    const area = {
      areaId: id,
      areaNameKey: nameKey,
      componentName,
      itemType,
      items: [...items],
      canLoadMore,
      nextPage: 1,
    };
    await CoreNavigator.navigate(path, { params: { ...this.params, ...area } });
  }

  private async showTag(params: Params): Promise<void> {
    const wanted = readTagIndexParams(params);
    Object.assign(this, { params: wanted, loaded: false, areas: [], selectedAreaId: undefined });
    await this.fetchAreas();
    if (wanted !== this.params) return; // the page shows another tag by now
    this.loaded = true;
    await this.openFirstArea();
  }

  /** On tablets, opens the first kind beside the list. */
  private async openFirstArea(): Promise<void> {
    if (!CoreScreen.isTablet || this.selectedAreaId !== undefined || !this.isVisible()) return;
    const area = this.areas.find(({ id }) => id === this.params.areaId) ?? this.areas[0];
    if (area) await this.openArea(area);
  }

  private async fetchAreas(): Promise<void> {
    const { params } = this;
    try {
      const index = await readTagIndex(params, 0);
      const entries = await Promise.all(index.map(toEntry));
      if (params !== this.params) return;
      this.areas = entries.filter((entry) => entry !== undefined);
      this.hasUnsupportedAreas = entries.includes(undefined);
      this.hasFailed = false;
      this.logView();
    } catch (error) {
      if (params !== this.params) return;
      this.hasFailed = !(error instanceof CoreWSError && error.errorcode === 'notagsfound');
      if (this.isVisible()) void CoreDomUtils.showErrorModalDefault(error, 'Error loading tag index');
    }
  }

  /** False when the user has gone on to another page, which must not be covered or replaced. */
  private isVisible(): boolean {
    return !!CoreNavigator.getCurrentRoute({ pageComponent: CoreTagIndexPage });
  }

  private performLogView(): void {
    const { tagId, tagName, collectionId, areaId, fromContextId, contextId } = this.params;
    const filled = {
      tc: collectionId || undefined,
      tag: tagName || undefined,
      ta: areaId || undefined,
      from: fromContextId || undefined,
      ctx: contextId || undefined,
    };
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_tag_get_tagindex_per_area',
      name: tagName || Translate.instant('core.tag.tag'),
      data: { id: tagId || undefined, ...filled, category: 'tag' },
      url: CoreUrlUtils.addParamsToUrl('/tag/index.php', filled),
    });
  }
}

/** The entry for a kind of items. Undefined when the app can't show them. */
async function toEntry({
  ta: id,
  component: componentName,
  itemtype: itemType,
  content,
  nextpageurl,
}: CoreTagIndex): Promise<CoreTagIndexAreaEntry | undefined> {
  const items = await CoreTagAreaDelegate.parseContent(componentName, itemType, content);
  if (!items?.length) return undefined;
  const canLoadMore = !!nextpageurl;
  const nameKey = CoreTagAreaDelegate.getDisplayNameKey(componentName, itemType);
  return {
    id,
    componentName,
    itemType,
    nameKey,
    items,
    canLoadMore,
    badge: `${items.length}${canLoadMore ? '+' : ''}`,
  };
}

/*
 * Shows the items of one kind for one tag, starting with those that the route brings along, or
 * else asking the site. Each change of the route parameters runs `showArea`, which puts a new
 * object in `params`, while refreshing and loading more keep the present one. After waiting,
 * `showArea` and `loadItems` compare the object they started with to `params`, and drop their
 * result if it was replaced.
 */
import { Component, inject, type OnDestroy, type OnInit, type Type } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreTagIndexParams, invalidateTagIndex, readTagIndex, readTagIndexParams } from '../../classes/tag-index';
import { CoreTagAreaDelegate } from '../../services/tag-area-delegate';

/** Lists the items of one kind that have a tag. */
@Component({ selector: 'page-core-tag-index-area', templateUrl: './index-area.html', standalone: false })
export class CoreTagIndexAreaPage implements OnInit, OnDestroy {
  params!: CoreTagIndexParams;
  areaNameKey = '';
  loaded = false;
  items: unknown[] = [];
  /**
   * Pages count from 0, so this is 1 once the first page is there.
   */
  nextPage = 0;
  canLoadMore = false;
  loadMoreError = false;
  /** The component that shows the items. */
  areaComponent?: Type<unknown>;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;

  ngOnInit(): void {
    // On tablets, this page stays when another kind is selected in the list, and only its parameters change.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => void this.showArea(params));
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    // If this fails, the items are still read again.
    await CoreUtils.ignoreErrors(invalidateTagIndex(this.params));
    // Page 0 replaces the whole list, so later pages have to be loaded again.
    await this.loadItems(0);
    await refresher?.complete();
  }

  /** @param done Called when the items were read, or could not be. */
  async loadMore(done: () => void): Promise<void> {
    await this.loadItems(this.nextPage);
    done();
  }

  private async showArea(params: Params): Promise<void> {
    this.loaded = false;
    // The object is new even when its values are equal, so its identity marks this run. Values
    // missing in the route are taken from the kind shown before.
    const wanted = (this.params = readTagIndexParams(params, this.params));
    this.areaNameKey = CoreNavigator.getRouteParam('areaNameKey', { params }) ?? '';
    this.items = CoreNavigator.getRouteParam<unknown[]>('items', { params }) ?? [];
    this.nextPage = CoreNavigator.getRouteNumberParam('nextPage', { params }) ?? 0;
    this.canLoadMore = CoreNavigator.getRouteBooleanParam('canLoadMore', { params }) ?? false;
    this.loadMoreError = false;
    this.areaComponent = undefined;

    const componentName = CoreNavigator.getRouteParam('componentName', { params });
    const itemType = CoreNavigator.getRouteParam('itemType', { params });
    // Items from the route come with the number of the page after them, such as 1, and only their
    // component is needed. If any of the four is missing, empty or 0, page 0 is read.
    if (componentName && itemType && this.items.length && this.nextPage) {
      const component = await CoreTagAreaDelegate.getComponent(componentName, itemType);
      if (wanted === this.params) this.areaComponent = component;
    } else {
      await this.loadItems(0);
    }
    if (wanted === this.params) this.loaded = true; // the page may show another kind of items by now
  }

  private async loadItems(page: number): Promise<void> {
    const wanted = this.params;
    try {
      // Only the first kind in the answer is used. An empty answer leaves `area` undefined, which
      // ends in the error below.
      const [area] = await readTagIndex(wanted, page);
      const items = area && (await CoreTagAreaDelegate.parseContent(area.component, area.itemtype, area.content));
      const component = area && (await CoreTagAreaDelegate.getComponent(area.component, area.itemtype));
      // the page shows another kind of items by now
      if (wanted !== this.params) return;
      // Throwing before the fields are set keeps the items that are already shown.
      if (!items?.length) throw new CoreError(Translate.instant('core.tag.errorareanotsupported'));

      // With 10 items shown, a page 1 of 5 items makes 15, while page 0 starts over.
      this.items = page ? [...this.items, ...items] : items;
      this.areaComponent = component;
      this.areaNameKey = CoreTagAreaDelegate.getDisplayNameKey(area.component, area.itemtype);
      this.canLoadMore = !!area.nextpageurl;
      this.nextPage = page + 1;
      this.loadMoreError = false;
    } catch (error) {
      // A late failure for a kind that is no longer shown must not open an error message over the
      // new one.
      if (wanted !== this.params) return;
      this.loadMoreError = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading tag index');
    }
  }
}

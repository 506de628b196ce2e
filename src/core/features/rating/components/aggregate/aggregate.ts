/*
 * Picks one item's ratings out of `ratingInfo`, chooses the label for the way they are aggregated,
 * and keeps the figures up to date while it is shown. Each change of an input looks up the item
 * again and renews the subscription to aggregate changes. Another subscription, kept for the
 * component's whole life, follows whether the site has ratings disabled. Opening the list hands
 * the same identifiers on to a modal.
 */
import { Component, Input, type OnChanges, type OnDestroy } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CORE_RATING_AGGREGATE_CHANGED, CoreRatingAggregation } from '../../constants';
import { CoreRating } from '../../services/rating';
import type { CoreRatingInfo, CoreRatingInfoItem } from '../../types';
import { CoreRatingRatingsComponent } from '../ratings/ratings';

/**
 * A method that is not listed here gets an empty label, and then no aggregate changes are
 * followed.
 */
const LABELS: Record<number, string | undefined> = {
  [CoreRatingAggregation.AVERAGE]: 'core.rating.aggregateavg',
  [CoreRatingAggregation.COUNT]: 'core.rating.aggregatecount',
  [CoreRatingAggregation.MAXIMUM]: 'core.rating.aggregatemax',
  [CoreRatingAggregation.MINIMUM]: 'core.rating.aggregatemin',
  [CoreRatingAggregation.SUM]: 'core.rating.aggregatesum',
};

/** The sum or average of an item's ratings. A tap opens the list of ratings. */
@Component({ selector: 'core-rating-aggregate', templateUrl: './aggregate.html', standalone: false })
export class CoreRatingAggregateComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) ratingInfo!: CoreRatingInfo;
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) itemId!: number;
  @Input({ required: true }) aggregateMethod!: number;
  @Input({ required: true }) scaleId!: number;
  @Input() courseId?: number;

  disabled = CoreRating.isRatingDisabledInSite();
  /**
   * The very object inside `ratingInfo.ratings`, not a copy: updates from events are also seen by
   * whoever passed `ratingInfo` in.
   */
  item?: CoreRatingInfoItem;
  labelKey = '';
  showCount = true;

  private readonly siteObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => {
      this.disabled = CoreRating.isRatingDisabledInSite();
    },
    CoreSites.getCurrentSiteId(),
  );
  private aggregateObserver?: CoreEventObserver;

  /**
   * Only a count of exactly 0 blocks opening; an unknown count does not.
   */
  get canOpen(): boolean {
    return !this.disabled && !!this.ratingInfo.canviewall && this.item?.count !== 0;
  }

  ngOnChanges(): void {
    // Must come before the early return below: otherwise an old subscription would stay on, and
    // each change of inputs would add one more.
    this.aggregateObserver?.off();
    this.item = this.ratingInfo.ratings?.find(({ itemid }) => itemid === this.itemId);
    this.labelKey = LABELS[this.aggregateMethod] ?? '';
    // When the aggregate is itself the count, showing the count beside it would say the same
    // twice.
    this.showCount = this.aggregateMethod !== CoreRatingAggregation.COUNT;
    if (!this.item || !this.labelKey) return;

    this.aggregateObserver = CoreEvents.on(
      CORE_RATING_AGGREGATE_CHANGED,
      (data) => {
        // Read when the event arrives, so that the current item is the one changed.
        const { ratingInfo, item } = this;
        const isMeant =
          data.contextLevel === this.contextLevel &&
          data.instanceId === this.instanceId &&
          data.itemId === this.itemId &&
          data.component === ratingInfo.component &&
          data.ratingArea === ratingInfo.ratingarea;
        // An item id is not enough: context, component and rating area must match too. The item is
        // changed in place, and both values are overwritten.
        if (item && isMeant) Object.assign(item, { aggregatestr: data.aggregate, count: data.count });
      },
      CoreSites.getCurrentSiteId(),
    ); // only events of this site, as other sites have the same ids
  }

  ngOnDestroy(): void {
    // Both subscriptions would otherwise outlive the component and keep calling into it.
    this.siteObserver.off();
    this.aggregateObserver?.off();
  }

  async openRatings(): Promise<void> {
    // Checked here as well, so that the rule holds however this is called.
    if (!this.canOpen) return;
    const {
      ratingInfo: { component, ratingarea },
      contextLevel,
      instanceId,
      itemId,
      scaleId,
      courseId,
    } = this;
    await CoreDomUtils.openModal({
      component: CoreRatingRatingsComponent,
      componentProps: {
        contextLevel,
        instanceId,
        ratingComponent: component,
        ratingArea: ratingarea,
        itemId,
        scaleId,
        courseId,
      },
    });
  }
}

import { Component, EventEmitter, Input, type OnChanges, type OnDestroy, Output } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CORE_RATING_UNSET_RATING } from '../../constants';
import { CoreRating } from '../../services/rating';
import { CoreRatingOffline } from '../../services/rating-offline';
import type { CoreRatingInfo, CoreRatingInfoItem, CoreRatingScale } from '../../types';

/** Lets the user rate an item. */
@Component({ selector: 'core-rating-rate', templateUrl: './rate.html', standalone: false })
export class CoreRatingRateComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) ratingInfo!: CoreRatingInfo;
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) itemId!: number;
  /** Id of the set that contains the item, such as a discussion; 0 for none. */
  @Input({ required: true }) itemSetId!: number;
  @Input({ required: true }) courseId!: number;
  @Input({ required: true }) aggregateMethod!: number;
  @Input({ required: true }) scaleId!: number;
  /** Id of the item's author. */
  @Input({ required: true }) userId!: number;

  @Output() readonly onLoading = new EventEmitter<boolean>();
  /** Emits when the site has stored the rating. */
  @Output() readonly onUpdate = new EventEmitter<void>();

  disabled = CoreRating.isRatingDisabledInSite();
  item?: CoreRatingInfoItem;
  scale?: CoreRatingScale;
  rating?: number;

  private readonly siteObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => {
      this.disabled = CoreRating.isRatingDisabledInSite();
    },
    CoreSites.getCurrentSiteId(),
  );

  ngOnChanges(): void {
    this.item = this.ratingInfo.ratings?.find(({ itemid }) => itemid === this.itemId);
    this.scale = this.ratingInfo.scales?.find(({ id }) => id === this.scaleId);
    if (!this.item || !this.scale) {
      this.item = undefined;
      return;
    }
    completeScale(this.scale);
    void this.loadRating(this.item);
  }

  ngOnDestroy(): void {
    this.siteObserver.off();
  }

  async rate(rating?: number): Promise<void> {
    const { item } = this;
    if (!item || rating === undefined || rating === this.rating) return;
    this.rating = rating;
    const {
      ratingInfo: { component, ratingarea },
      contextLevel,
      instanceId,
      itemId,
      itemSetId,
      courseId,
      scaleId,
      userId,
      aggregateMethod,
    } = this;
    const modal = CoreDomUtils.startModalLoading('core.sending', true);
    try {
      const result = await CoreRating.addRating(
        component,
        ratingarea,
        contextLevel,
        instanceId,
        itemId,
        itemSetId,
        courseId,
        scaleId,
        rating,
        userId,
        aggregateMethod,
      );
      if (result) {
        // the item may be drawn again before the site is asked for the new rating
        item.rating = rating;
        this.onUpdate.emit();
      } else {
        void CoreDomUtils.showToast('core.datastoredoffline', true, ToastDuration.LONG);
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      // the old rating is shown again, and the user can choose another one
      void this.loadRating(item);
    } finally {
      void modal.dismiss();
    }
  }

  private async loadRating(item: CoreRatingInfoItem): Promise<void> {
    const {
      ratingInfo: { component, ratingarea },
      contextLevel,
      instanceId,
      itemId,
    } = this;
    this.onLoading.emit(true);
    const stored = await CoreRatingOffline.getRating(contextLevel, instanceId, component, ratingarea, itemId).catch(
      () => undefined,
    );
    if (item === this.item) this.rating = stored?.rating ?? item.rating ?? CORE_RATING_UNSET_RATING;
    this.onLoading.emit(false);
  }
}

/**
 * Adds the entries that the site doesn't send: the numbers of a numeric scale, and an entry for no rating. All items
 * use the same scale object.
 */
function completeScale(scale: CoreRatingScale): void {
  scale.items ??= scale.isnumeric
    ? Array.from({ length: (scale.max ?? 0) + 1 }, (_, value) => ({ name: String(value), value }))
    : [];
  if (scale.items[0]?.value === CORE_RATING_UNSET_RATING) return;
  scale.items.unshift({ name: Translate.instant('core.none'), value: CORE_RATING_UNSET_RATING });
}

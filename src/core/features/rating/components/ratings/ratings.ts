/*
 * Reads the ratings of one item through CoreRating when the component starts, and holds them with
 * two flags for the template. The first read and a later refresh share fetchRatings, which reports
 * its own errors instead of rejecting. A failed read leaves the earlier list in place.
 */
import { Component, Input, type OnInit } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ModalController } from '@/core/singletons';
import { CoreRating } from '../../services/rating';
import type { CoreRatingItemRating } from '../../types';

/** Lists who has rated an item, and how. */
@Component({ selector: 'core-rating-ratings', templateUrl: './ratings.html', standalone: false })
export class CoreRatingRatingsComponent implements OnInit {
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) ratingComponent!: string;
  @Input({ required: true }) ratingArea!: string;
  @Input({ required: true }) itemId!: number;
  @Input({ required: true }) scaleId!: number;
  /** Has no effect, but scripts of site plugins may set it. */
  @Input() aggregateMethod?: number;
  @Input() courseId?: number;

  ratings: CoreRatingItemRating[] = [];
  loaded = false;
  /** Whether the ratings could not be read. */
  hasFailed = false;

  async ngOnInit(): Promise<void> {
    await this.fetchRatings();
    // Also reached after a failure, as fetchRatings doesn't reject; hasFailed tells the two
    // outcomes apart.
    this.loaded = true;
  }

  async fetchRatings(refresher?: CoreRefresher): Promise<void> {
    const { contextLevel, instanceId, ratingComponent, ratingArea, itemId, scaleId, courseId } = this;
    try {
      this.ratings = await CoreRating.getItemRatings(
        contextLevel,
        instanceId,
        ratingComponent,
        ratingArea,
        itemId,
        scaleId,
        undefined,
        courseId,
      );
      // A successful retry takes back the mark of an earlier failure.
      this.hasFailed = false;
    } catch (error) {
      this.hasFailed = true;
      void CoreDomUtils.showErrorModal(error);
    }
    // Runs after success and failure alike, so the refresher doesn't keep spinning when the site
    // can't be read.
    refresher?.complete();
  }

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }
}

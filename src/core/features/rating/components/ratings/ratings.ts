import { Component, Input, type OnInit } from '@angular/core';
import { ModalController } from '@/core/singletons';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreRating } from '../../services/rating';
import type { CoreRatingItemRating } from '../../types';

/** Who has rated an item, and how. */
@Component({ selector: 'core-rating-ratings', templateUrl: './ratings.html', standalone: false })
export class CoreRatingRatingsComponent implements OnInit {
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) ratingComponent!: string;
  @Input({ required: true }) ratingArea!: string;
  @Input({ required: true }) itemId!: number;
  @Input({ required: true }) scaleId!: number;
  /** Without effect. Scripts of sites may give it. */
  @Input() aggregateMethod?: number;
  @Input() courseId?: number;

  ratings: CoreRatingItemRating[] = [];
  loaded = false;

  async ngOnInit(): Promise<void> {
    const { contextLevel, instanceId, ratingComponent, ratingArea, itemId, scaleId, courseId } = this;
    try {
      this.ratings = await CoreRating.getItemRatings(contextLevel, instanceId, ratingComponent, ratingArea, itemId, scaleId, undefined, courseId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.loaded = true;
    }
  }

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }
}

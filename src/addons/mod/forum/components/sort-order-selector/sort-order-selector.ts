/*
 * Offers the given orders in a modal and hands the chosen one back to whoever opened it, through
 * the dismissal; nothing is stored or applied here. Closing without a choice dismisses with no
 * data.
 */
import { Component, Input } from '@angular/core';
import { ModalController } from '@/core/singletons';
import type { AddonModForumSortOption } from '../../types';

/** Lets the user choose the order of the discussions. */
@Component({
  selector: 'page-addon-mod-forum-sort-order-selector',
  templateUrl: './sort-order-selector.html',
  standalone: false,
})
export class AddonModForumSortOrderSelectorComponent {
  @Input({ required: true }) sortOrders!: AddonModForumSortOption[];
  /** Its value. */
  @Input({ required: true }) selected!: number;

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }

  async selectSortOrder(sortOrder: AddonModForumSortOption): Promise<void> {
    await ModalController.dismiss(sortOrder);
  }
}

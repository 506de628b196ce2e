/*
 * Supplies the list page and the swiping between badges with the same items. It delegates loading
 * to the badges service, which gives the whole list as a single page.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { AddonBadges } from '../services/badges';
import type { AddonBadgesUserBadge } from '../types';

/** The badges that a user was given, on the whole site (course 0) or in one course. */
export class AddonBadgesUserBadgesSource extends CoreRoutedItemsManagerSource<AddonBadgesUserBadge> {
  constructor(
    readonly COURSE_ID: number,
    readonly USER_ID: number,
  ) {
    super();
  }

  override getItemPath({ uniquehash }: AddonBadgesUserBadge): string {
    return uniquehash;
  }

  /**
   * The badge page reads both ids back from its route to find this same source, so the names must
   * match there.
   */
  override getItemQueryParams(): CoreNavigationParams {
    return { courseId: this.COURSE_ID, userId: this.USER_ID };
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<AddonBadgesUserBadge>> {
    return { items: await AddonBadges.getUserBadges(this.COURSE_ID, this.USER_ID) };
  }
}

/*
 * Loads the learning plans of one user and adds the name and the colour of their status for
 * display. All plans come as a single list, and the user id goes into the key, the query and the
 * requests alike.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, AddonCompetencyPlanStatus } from '../constants';
import { AddonCompetency, type AddonCompetencyPlan } from '../services/competency';
import { AddonCompetencyHelper } from '../services/competency-helper';

export interface AddonCompetencyPlanToDisplay extends AddonCompetencyPlan {
  /** Name of a colour. */
  statuscolor: string;
}

/**
 * A status without an entry here, such as that of a draft, gets 'warning' in loadPageItems.
 */
const COLORS: Record<number, string | undefined> = {
  [AddonCompetencyPlanStatus.ACTIVE]: 'success',
  [AddonCompetencyPlanStatus.COMPLETE]: 'danger',
};

/** The learning plans of somebody. */
export class AddonCompetencyPlansSource extends CoreRoutedItemsManagerSource<AddonCompetencyPlanToDisplay> {
  constructor(readonly USER_ID?: number) {
    super();
  }

  static getSourceId(userId?: number): string {
    // 7 gives "7", while 0 and a missing id both give "current-user".
    return userId ? String(userId) : 'current-user';
  }

  override getItemPath({ id }: AddonCompetencyPlan): string {
    // Plan 1 gives "1/competencies", so a plan opens with its list of competencies.
    return `${id}/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`;
  }

  override getItemQueryParams(): CoreNavigationParams {
    return this.USER_ID ? { userId: this.USER_ID } : {};
  }

  async invalidateCache(): Promise<void> {
    // A failure reaches the caller here, unlike in the sources of a plan or a course.
    await AddonCompetency.invalidateLearningPlans(this.USER_ID);
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<AddonCompetencyPlanToDisplay>> {
    const plans = await AddonCompetency.getLearningPlans(this.USER_ID);
    return {
      items: plans.map((plan) => ({
        ...plan,
        statusname: AddonCompetencyHelper.getPlanStatusName(plan.status),
        statuscolor: COLORS[plan.status] ?? 'warning',
      })),
    };
  }
}

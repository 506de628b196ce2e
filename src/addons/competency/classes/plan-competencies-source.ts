import { CoreError } from '@/core/classes/errors/error';
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreUserProfile } from '@/core/features/user/services/user';
import { CoreUtils } from '@/core/services/utils';
import {
  AddonCompetency,
  type AddonCompetencyDataForPlanPage,
  type AddonCompetencyDataForPlanPageCompetency,
} from '../services/competency';
import { AddonCompetencyHelper } from '../services/competency-helper';

/** The competencies of a learning plan, and the plan itself. */
export class AddonCompetencyPlanCompetenciesSource extends CoreRoutedItemsManagerSource<AddonCompetencyDataForPlanPageCompetency> {
  plan?: AddonCompetencyDataForPlanPage;
  /** Whose plan it is, if not the user's own. */
  user?: CoreUserProfile;

  constructor(readonly PLAN_ID: number) {
    super();
  }

  override getItemPath({ competency }: AddonCompetencyDataForPlanPageCompetency): string {
    return String(competency.id);
  }

  async loadLearningPlan(): Promise<void> {
    const data = await AddonCompetency.getLearningPlan(this.PLAN_ID);
    const user = await AddonCompetencyHelper.getProfile(data.plan.userid);
    this.plan = {
      ...data,
      plan: { ...data.plan, statusname: AddonCompetencyHelper.getPlanStatusName(data.plan.status) },
    };
    this.user = user;
  }

  async invalidateCache(): Promise<void> {
    // if this fails, the stored ones are shown again
    await CoreUtils.ignoreErrors(AddonCompetency.invalidateLearningPlan(this.PLAN_ID));
  }

  /** All at once, as they come with the plan. */
  protected override async loadPageItems(): Promise<CoreItemsPage<AddonCompetencyDataForPlanPageCompetency>> {
    await this.loadLearningPlan();
    if (!this.plan) throw new CoreError("Can't load competencies without plan!");
    return { items: this.plan.competencies };
  }
}

import type { Type } from '@angular/core';
import type { AddonWorkshopAssessmentStrategyHandler } from '@/addons/mod/workshop/services/assessment-strategy-delegate';
import type { AddonModWorkshopAssessmentData, AddonModWorkshopSelectedValue } from '@/addons/mod/workshop/types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A way of grading in workshops whose template comes from a plugin. */
export class CoreSitePluginsWorkshopAssessmentStrategyHandler
  extends CoreSitePluginsBaseHandler
  implements AddonWorkshopAssessmentStrategyHandler
{
  constructor(
    name: string,
    readonly strategyName: string,
  ) {
    super(name);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreSitePluginsWorkshopAssessmentStrategyComponent;
  }

  // For the plugin's script to replace.

  async getOriginalValues(): Promise<AddonModWorkshopSelectedValue[]> {
    return [];
  }

  hasDataChanged(): boolean {
    return false;
  }

  async prepareAssessmentData(): Promise<AddonModWorkshopAssessmentData> {
    return {};
  }
}

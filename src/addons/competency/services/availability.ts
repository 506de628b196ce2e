import { CoreSites } from '@/core/services/sites';

/** Names by which a site switches the feature off, one place at a time. */
const FEATURES = [
  'CoreMainMenuDelegate_AddonCompetency',
  'CoreCourseOptionsDelegate_AddonCompetency',
  'CoreUserDelegate_AddonCompetency',
];

/** Whether a site shows competencies nowhere. */
export async function allCompetenciesDisabled(siteId?: string): Promise<boolean> {
  const site = await CoreSites.getSite(siteId);
  return FEATURES.every((feature) => site.isFeatureDisabled(feature));
}

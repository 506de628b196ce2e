import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';

/** The features of resources, which people only look at. */
export const RESOURCE_FEATURES = {
  [CoreConstants.FEATURE_MOD_ARCHETYPE]: CoreConstants.MOD_ARCHETYPE_RESOURCE,
  [CoreConstants.FEATURE_GROUPS]: false,
  [CoreConstants.FEATURE_GROUPINGS]: false,
  [CoreConstants.FEATURE_MOD_INTRO]: true,
  [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
  [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
  [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
  [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_CONTENT,
};

/** Whether the site allows downloading its files. Types that consist of files can't be used otherwise. */
export async function canDownloadFiles(siteId?: string): Promise<boolean> {
  return (await CoreSites.getSite(siteId)).canDownloadFiles();
}

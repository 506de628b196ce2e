import { CoreConstants, ModPurpose } from '@/core/constants';

/** The features of activities that ask people for their opinion. */
export const OPINION_FEATURES = {
  [CoreConstants.FEATURE_GROUPS]: true,
  [CoreConstants.FEATURE_GROUPINGS]: true,
  [CoreConstants.FEATURE_MOD_INTRO]: true,
  [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
  [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
  [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
  [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
  [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_COMMUNICATION,
};

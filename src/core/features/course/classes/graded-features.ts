import { CoreConstants } from '@/core/constants';

/**
 * The features of most activities in which people get grades. Their purpose is not included, as each type has its own.
 */
export const GRADED_FEATURES = {
  [CoreConstants.FEATURE_GROUPS]: true,
  [CoreConstants.FEATURE_GROUPINGS]: true,
  [CoreConstants.FEATURE_MOD_INTRO]: true,
  [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
  [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
  [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
  [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
};

/**
 * Builds the keys under which answers of the site are stored. Keys of details begin with the key
 * of their list or with a common prefix, so that one prefix can make them all old together.
 */
const PREFIX = 'qzaModAssign:';

export const getAssignmentDataCacheKey = (courseId: number): string => `${PREFIX}assignment:${courseId}`;
export const getUserMappingsCacheKey = (assignId: number): string => `${PREFIX}usermappings:${assignId}`;
export const getGradesCacheKey = (assignId: number): string => `${PREFIX}assigngrades:${assignId}`;
export const getSubmissionsCacheKey = (assignId: number): string => `${PREFIX}submissions:${assignId}`;
/**
 * User 7 in assignment 5, with names shown and no group, gets a key ending in
 * `submissions:5:7:0:0`.
 */
export const getSubmissionStatusCacheKey = (
  assignId: number,
  userId: number,
  groupId: number,
  isBlind: boolean,
): string => `${getSubmissionsCacheKey(assignId)}:${userId}:${isBlind ? 1 : 0}:${groupId}`;
export const getParticipantsPrefixCacheKey = (assignId: number): string => `${PREFIX}participants:${assignId}`;
export const getParticipantsCacheKey = (assignId: number, groupId: number): string =>
  `${getParticipantsPrefixCacheKey(assignId)}:${groupId}`;

import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';

/**
 * The groups that the user can choose. With visible groups, entries can only be listed for one group at a time, so
 * there is no choice of all participants.
 */
export async function getGroupInfo(cmId: number): Promise<CoreGroupInfo> {
  const info = await CoreGroups.getActivityGroupInfo(cmId);
  if (!info.visibleGroups || !info.groups.length) return info;
  const groups = info.groups.filter(({ id }) => id !== 0);
  return { ...info, groups, defaultGroupId: groups.at(0)?.id ?? 0 };
}

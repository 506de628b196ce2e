import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';

/** The groups that the user can choose from. Where everybody's groups are open, entries are looked at group by group. */
export async function getGroupInfo(cmId: number): Promise<CoreGroupInfo> {
  const info = await CoreGroups.getActivityGroupInfo(cmId);
  if (!info.visibleGroups || !info.groups.length) return info;
  const groups = info.groups.filter(({ id }) => id !== 0);
  return { ...info, groups, defaultGroupId: groups.at(0)?.id ?? 0 };
}

import { CoreUser } from '@/core/features/user/services/user';
import type { CoreGroup } from '@/core/services/groups';
import { Translate } from '@/core/singletons';
import { AddonModWikiOffline } from '../services/wiki-offline';
import type {
  AddonModWikiPickerEntry,
  AddonModWikiPickerGroup,
  AddonModWikiSubwiki,
  AddonModWikiSubwikiListState,
} from '../types';

type SubwikiKey = Pick<AddonModWikiSubwiki, 'id' | 'userid' | 'groupid'>;

const text = (key: string): string => Translate.instant(key);

/** The subwikis that the user can see, and the one that is shown. */
export class AddonModWikiSubwikiList implements AddonModWikiSubwikiListState {
  subwikiSelected = 0;
  userSelected = 0;
  groupSelected = 0;
  subwikis: AddonModWikiPickerGroup[] = [];
  count = 0;
  groupWiki = false;

  /** @param subwikiId May be negative: such a subwiki has no page yet. */
  setSelectedWiki(subwikiId?: number, userId?: number, groupId?: number): void {
    this.subwikiSelected = subwikiId ?? 0;
    this.userSelected = AddonModWikiOffline.convertToPositiveNumber(userId);
    this.groupSelected = AddonModWikiOffline.convertToPositiveNumber(groupId);
  }

  isAnySubwikiSelected(): boolean {
    return this.subwikiSelected !== 0 || this.userSelected > 0 || this.groupSelected > 0;
  }

  isSubwikiSelected({ id, userid, groupid }: SubwikiKey): boolean {
    const { subwikiSelected, userSelected, groupSelected } = this;
    return id > 0 && subwikiSelected > 0
      ? id === subwikiSelected
      : userid === userSelected && groupid === groupSelected;
  }

  /** Takes over what another screen has found out. Its choice counts only when there is none yet. */
  use({
    subwikis,
    count,
    groupWiki = false,
    subwikiSelected,
    userSelected,
    groupSelected,
  }: AddonModWikiSubwikiListState): void {
    Object.assign(this, { subwikis, count, groupWiki });
    if (!this.isAnySubwikiSelected()) this.setSelectedWiki(subwikiSelected, userSelected, groupSelected);
  }

  /** @param groups Those that the user can choose in the activity. */
  build(subwikis: AddonModWikiSubwiki[], groups: CoreGroup[], currentUserId: number): void {
    const common: AddonModWikiPickerEntry[] = [];
    const ofGroups: AddonModWikiPickerEntry[] = [];
    const ofUsers: AddonModWikiPickerEntry[] = [];
    for (const { id, userid, groupid, canedit } of subwikis) {
      const entry = { id, userid, groupid, canedit };
      if (!groupid && !userid) {
        if (!common.length) common.push({ ...entry, name: text('core.allparticipants'), groupLabel: '' });
        continue;
      }
      const groupLabel =
        groupid && groups.length
          ? (groups.find((group) => group.id === groupid)?.name ?? '')
          : text('addon.mod_wiki.notingroup');
      if (userid)
        ofUsers.push({ ...entry, name: '', groupLabel }); // the name is added by `loadNames`
      else ofGroups.push({ ...entry, name: groupLabel, groupLabel });
    }
    this.fillSubwikiData(
      [...common, ...ofGroups, ...ofUsers],
      ofGroups.length > 0,
      ofUsers.some(({ groupid }) => groupid !== 0),
      currentUserId,
    );
  }

  /** Chooses a subwiki, unless there is a choice, and puts the entries under headings. */
  fillSubwikiData(
    entries: AddonModWikiPickerEntry[],
    isGroupWiki: boolean,
    hasUsersInGroups: boolean,
    currentUserId: number,
  ): void {
    this.groupWiki = isGroupWiki;
    this.count = entries.length;
    const chosen = this.isAnySubwikiSelected() ? undefined : chooseEntry(entries, isGroupWiki, currentUserId);
    if (chosen) this.setSelectedWiki(chosen.id, chosen.userid, chosen.groupid);

    if (hasUsersInGroups) this.subwikis = groupByGroup(entries);
    else this.subwikis = isGroupWiki ? groupByRight(entries) : [{ label: '', subwikis: entries }];
  }

  /**
   * Asks for the names of people. It takes a while where many have a wiki of their own, and only who wants to choose
   * needs them.
   */
  async loadNames(courseId: number): Promise<void> {
    await Promise.all(
      this.subwikis
        .flatMap(({ subwikis }) => subwikis)
        .map(async (entry) => {
          if (entry.userid) entry.name ||= await CoreUser.getUserFullNameWithDefault(entry.userid, courseId);
        }),
    );
  }
}

/** The user's own subwiki, if possible one with pages; else one to write in, else the first one. */
function chooseEntry(
  entries: AddonModWikiPickerEntry[],
  isGroupWiki: boolean,
  currentUserId: number,
): AddonModWikiPickerEntry | undefined {
  const editable = entries.filter(({ canedit }) => canedit);
  const own = editable.filter(({ id, userid, groupid }) =>
    userid > 0 ? userid === currentUserId : groupid > 0 ? isGroupWiki : id > 0,
  );
  return own.find(({ id }) => id > 0) ?? own.at(0) ?? editable.at(0) ?? entries.at(0);
}

function groupByGroup(entries: AddonModWikiPickerEntry[]): AddonModWikiPickerGroup[] {
  const groups: AddonModWikiPickerGroup[] = [];
  entries.forEach((entry, index) => {
    if (entry.groupid !== entries.at(index - 1)?.groupid || !groups.length)
      groups.push({ label: entry.groupLabel, subwikis: [] });
    groups.at(-1)?.subwikis.push(entry);
  });
  return groups;
}

function groupByRight(entries: AddonModWikiPickerEntry[]): AddonModWikiPickerGroup[] {
  const common = entries.filter(({ groupid, userid }) => !groupid && !userid);
  const others = entries.filter((entry) => !common.includes(entry));
  const own = others.filter(({ canedit }) => canedit);
  const foreign = others.filter(({ canedit }) => !canedit);
  if (!own.length || !foreign.length) return [{ label: '', subwikis: entries }];
  return [
    ...(common.length ? [{ label: '', subwikis: common }] : []),
    { label: text('core.mygroups'), subwikis: own },
    { label: text('core.othergroups'), subwikis: foreign },
  ];
}

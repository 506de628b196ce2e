import { inject, Injectable } from '@angular/core';
import { Translate } from '@/core/singletons';
import type {
  AddonModScormScoState,
  AddonModScormStatusIcon,
  AddonModScormTocEntry,
  AddonModScormUserDataOptions,
} from '../../types';
import { AddonModScormAttempts, isStatusIncomplete } from './attempts';

const VALID_STATUSES = ['notattempted', 'passed', 'completed', 'failed', 'incomplete', 'browsed', 'suspend'];

const STATUS_TO_ICON: Record<string, string> = {
  notattempted: 'far-square',
  passed: 'fas-check',
  completed: 'far-square-check',
  failed: 'fas-xmark',
  incomplete: 'far-pen-to-square',
  browsed: 'fas-book',
  suspend: 'fas-pause',
  asset: 'far-file-zipper',
};

/** The table of contents of a package, with what an attempt says of it. */
@Injectable({ providedIn: 'root' })
export class AddonModScormToc {
  private readonly attempts = inject(AddonModScormAttempts);

  /** The uppermost entries of an organization, which hold the others. */
  async getOrganizationToc(
    scormId: number,
    attempt: number,
    options: AddonModScormUserDataOptions = {},
  ): Promise<AddonModScormTocEntry[]> {
    const scos = await this.attempts.getScosWithData(scormId, attempt, options);
    const entries = scos.map((sco): AddonModScormTocEntry => ({ ...sco, children: [], level: 0 }));
    const byIdentifier = new Map<string, AddonModScormTocEntry>();
    const top: AddonModScormTocEntry[] = [];
    for (const entry of entries) {
      byIdentifier.set(entry.identifier, entry);
      if (entry.parent === '/') continue; // an organization
      if (entry.parent === options.organization) top.push(entry);
      else byIdentifier.get(entry.parent)?.children.push(entry);
    }
    return top;
  }
}

/** The entries in the order in which they are read. */
export function formatTocToArray(entries: AddonModScormTocEntry[] = [], level = 0): AddonModScormTocEntry[] {
  return entries.flatMap((entry) => {
    entry.level = level;
    return [entry, ...formatTocToArray(entry.children, level + 1)];
  });
}

/** What shows how far the user is with an item. Also says on the item whether it is incomplete. */
export function getScoStatusIcon(
  sco: AddonModScormScoState & { incomplete?: boolean },
  incomplete?: boolean,
): AddonModScormStatusIcon {
  const { isvisible, status = '', scormtype, exitvalue } = sco;
  const isSco = scormtype === 'sco';
  let icon = 'notattempted',
    description = icon,
    suffix = '';
  if (isvisible && VALID_STATUSES.includes(status)) {
    [icon, description] = isSco ? [status, status] : ['asset', 'assetlaunched'];
    incomplete ||= isStatusIncomplete(status);
    if (incomplete && exitvalue === 'suspend') {
      icon = 'suspend';
      suffix = ` - ${Translate.instant('addon.mod_scorm.suspended')}`;
    }
  } else if (isvisible) {
    incomplete = true;
    if (!isSco) icon = description = 'asset';
  }
  sco.incomplete = incomplete;
  return { icon: STATUS_TO_ICON[icon], description: Translate.instant(`addon.mod_scorm.${description}`) + suffix };
}

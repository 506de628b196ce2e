import { getSent, hasSameWords } from '@/core/classes/arrived';
import type { AddonNotesOfflineNote } from '../services/database';
import type { AddonNotesGetCourseNotesWSResponse, AddonNotesNote, AddonNotesPublishState } from '../types';

/**
 * On a bad line, notes may arrive without the app getting the site's answer. Tells which of the site's notes are those
 * that still wait. People do write the same note twice, so each note on the site stands for only one of them. The last ones
 * choose first, as what was there before they were sent can only be an earlier one.
 */
export function findArrived(
  waiting: AddonNotesOfflineNote[],
  onSite: AddonNotesGetCourseNotesWSResponse,
  author: number,
): Map<AddonNotesOfflineNote, AddonNotesNote> {
  const arrived = new Map<AddonNotesOfflineNote, AddonNotesNote>();
  const found = new Set<AddonNotesNote>();
  for (const sent of [...waiting].reverse()) {
    const { since, versions } = getSent<number[]>(sent) ?? { since: Infinity, versions: [] };
    const others = new Set(versions.flat());
    const note = onSite[`${sent.publishstate as AddonNotesPublishState}notes`]?.find(
      (other) =>
        !found.has(other) &&
        !others.has(other.id!) &&
        other.userid === sent.userid &&
        other.usermodified === author &&
        other.lastmodified >= since &&
        hasSameWords(other.content, sent.content),
    );
    if (!note) continue;
    found.add(note);
    arrived.set(sent, note);
  }
  return arrived;
}

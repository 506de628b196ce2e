import { getSent, hasSameWords, isOther } from '@/core/classes/arrived';
import { ADDON_NOTES_OFFLINE_TABLE, type AddonNotesOfflineNote } from '../services/database';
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
  for (const written of [...waiting].reverse()) {
    const sent = getSent(written);
    const note =
      sent &&
      onSite[`${written.publishstate as AddonNotesPublishState}notes`]?.find(
        (other) =>
          !found.has(other) &&
          !isOther(sent, ADDON_NOTES_OFFLINE_TABLE, other.id!) &&
          other.userid === written.userid &&
          other.usermodified === author &&
          other.lastmodified >= sent.since &&
          hasSameWords(other.content, written.content),
      );
    if (!note) continue;
    found.add(note);
    arrived.set(written, note);
  }
  return arrived;
}

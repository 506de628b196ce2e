import { toStoredName } from '../../classes/data-model-12/elements';
import type { AddonModScormPlayResults } from '../../classes/frame-messages';
import type { AddonModScormDataMap, AddonModScormDataValue, AddonModScormTrack } from '../../types';

/**
 * Values that also change when nothing is done in a part: its total time grows when somebody looks into it, and some
 * sites count it as completed, whatever it says itself.
 */
const UNSTEADY = ['cmi.core.total_time', 'cmi.core.lesson_status'];

/**
 * What results that were left bring to a part. Nothing, if the part has gone on elsewhere since: then it has something
 * newer.
 *
 * @param current What the part has now.
 * @param results In the order in which they were made. Some of them may have arrived without anybody hearing of it.
 */
export function joinResults(current: AddonModScormDataMap, results: AddonModScormPlayResults[]): AddonModScormTrack[] {
  /** What each element has had from the first of these results on. */
  const known = new Map<string, Set<string>>();
  const last = new Map<string, AddonModScormDataValue>();
  for (const { before, tracks } of results) {
    for (const [element, value] of Object.entries(before))
      known.set(element, (known.get(element) ?? new Set()).add(String(value)));
    for (const { element, value } of tracks) {
      known.get(element)?.add(String(value));
      last.set(element, value);
    }
  }

  const now = new Map(Object.entries(current).map(([name, value = '']) => [toStoredName(name), String(value)]));
  const hasNewer = (element: string): boolean => known.get(element)?.has(now.get(element) ?? '') === false;
  if ([...known.keys()].some((element) => hasNewer(element) && !UNSTEADY.includes(element))) return [];
  return [...last]
    .filter(([element, value]) => String(value) !== now.get(element) && !hasNewer(element))
    .map(([element, value]) => ({ element, value }));
}

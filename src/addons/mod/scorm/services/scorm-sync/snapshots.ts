import type { AddonModScormDataValue, AddonModScormUserDataMap } from '../../types';
import type { AddonModScormOfflineTrack } from '../database';

/** What is compared of an attempt: only values of packages are sent, not what the site makes of them. */
type Values = Map<string, AddonModScormDataValue>;

const toValues = (data: AddonModScormUserDataMap): Values =>
  new Map(
    Object.entries(data).flatMap(([scoId, { userdata }]) =>
      Object.entries(userdata)
        .filter(([element]) => element.includes('.'))
        .map(([element, value = '']) => [`${scoId} ${element}`, value] as const),
    ),
  );

export function snapshotEquals(snapshot: AddonModScormUserDataMap, data: AddonModScormUserDataMap): boolean {
  const before = toValues(snapshot);
  const now = toValues(data);
  return before.size === now.size && [...now].every(([name, value]) => before.get(name) === value);
}

/**
 * Whether an attempt on the site is the one on the device, sent before in part, without an answer that has arrived:
 * then everything that it has is from the device, or was there before.
 */
export function isFromDevice(
  data: AddonModScormUserDataMap,
  tracks: AddonModScormOfflineTrack[],
  snapshot: AddonModScormUserDataMap = {},
): boolean {
  const now = toValues(data);
  const before = toValues(snapshot);
  const stored = new Map(tracks.map(({ scoid, element, value }) => [`${scoid} ${element}`, String(value ?? '')]));
  return (
    [...now].some(([name, value]) => stored.get(name) === String(value) && before.get(name) !== value) &&
    [...now].every(([name, value]) => stored.get(name) === String(value) || before.get(name) === value)
  );
}

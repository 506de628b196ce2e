import type { AddonModScormDataValue, AddonModScormUserDataMap } from '../../types';
import type { AddonModScormOfflineTrack, AddonModScormSentRow } from '../database';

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
 *
 * @param sent What was sent without an answer of the site, also if the device has something newer by now.
 */
export function isFromDevice(
  data: AddonModScormUserDataMap,
  tracks: AddonModScormOfflineTrack[],
  sent: AddonModScormSentRow[],
  snapshot: AddonModScormUserDataMap = {},
): boolean {
  const now = [...toValues(data)];
  const before = toValues(snapshot);
  const own = new Set([...tracks, ...sent].map(({ scoid, element, value }) => `${scoid} ${element} ${value ?? ''}`));
  const isOwn = ([name, value]: (typeof now)[0]): boolean => own.has(`${name} ${value}`);
  return (
    now.some((item) => isOwn(item) && before.get(item[0]) !== item[1]) &&
    now.every((item) => isOwn(item) || before.get(item[0]) === item[1])
  );
}

/** Whether nobody has gone on with an attempt of the site on the device, so that it only is a copy there. */
export function isCopy(
  tracks: AddonModScormOfflineTrack[],
  sent: AddonModScormSentRow[],
  snapshot: AddonModScormUserDataMap,
): boolean {
  const before = toValues(snapshot);
  const nameOf = ({ scoid, element }: AddonModScormOfflineTrack | AddonModScormSentRow) => `${scoid} ${element}`;
  const known = tracks.filter((track) => track.element.includes('.'));
  const changed = new Set(sent.map(nameOf));
  return known.every(
    (track) => !track.synced && before.get(nameOf(track)) === track.value && !changed.has(nameOf(track)),
  );
}

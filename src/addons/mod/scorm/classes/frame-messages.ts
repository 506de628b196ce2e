import { AddonModScormPlayEvent } from '../constants';
import type { AddonModScormDataValue, AddonModScormTrack, AddonModScormUserDataMap } from '../types';
import type { AddonModScormDataModelPackage } from './data-model-12';

/** What the app tells the window around a package before a part of it shows. */
export interface AddonModScormPlayStart {
  /** The same for all parts that one player shows. */
  player: string;
  siteId: string;
  scorm: AddonModScormDataModelPackage;
  scoId: number;
  attempt: number;
  userData: AddonModScormUserDataMap;
  mode: string;
  canSaveTracks: boolean;
}

/** What comes back whenever a part saves. */
export interface AddonModScormPlayResults {
  scoId: number;
  attempt: number;
  /** What has changed. */
  tracks: AddonModScormTrack[];
  /** What these values were, and some others by which one sees later whether the part has gone on elsewhere. */
  before: Record<string, AddonModScormDataValue>;
  /** Further values that decide how these are stored. */
  values: Record<string, AddonModScormDataValue>;
  /** What the player has to do once the results are stored. */
  events: AddonModScormPlayEvent[];
}

/** What packages may ask for, in this order. */
const EVENTS = [
  AddonModScormPlayEvent.LAUNCH_NEXT_SCO,
  AddonModScormPlayEvent.LAUNCH_PREV_SCO,
  AddonModScormPlayEvent.UPDATE_TOC,
];

/** Takes from a message what can be stored: a package can say whatever it likes. */
export function readResults(results: unknown): AddonModScormPlayResults {
  const {
    scoId,
    attempt,
    tracks = [],
    before = {},
    values = {},
    events = [],
  } = results as Partial<AddonModScormPlayResults>;
  const isValue = (value: unknown): boolean => typeof value === 'string' || typeof value === 'number';
  const isTrack = ({ element, value }: AddonModScormTrack): boolean =>
    String(element).startsWith('cmi.') && isValue(value);
  const onlyValues = (record: Record<string, AddonModScormDataValue>): Record<string, AddonModScormDataValue> =>
    Object.fromEntries(Object.entries(record).filter(([, value]) => isValue(value)));
  return {
    scoId: Number(scoId),
    attempt: Number(attempt),
    tracks: tracks.filter(isTrack).map(({ element, value }) => ({ element, value })),
    before: onlyValues(before),
    values: onlyValues(values),
    events: EVENTS.filter((name) => events.includes(name)),
  };
}

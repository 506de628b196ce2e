/*
 * Turns the flat tracks of an attempt into one entry for each part, with its stored values and the
 * values it starts with. Tracks are first grouped by part, then formatInteractions derives status,
 * score and times from them, and buildDefaultData reads that result, so the two must run in this
 * order. Parts without tracks come from the list of parts, if the caller passes one. The functions
 * keep no state between calls.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type {
  AddonModScormDataMap,
  AddonModScormDataValue,
  AddonModScormScoRecord,
  AddonModScormUserDataMap,
} from '../../types';
import type { AddonModScormOfflineTrack } from '../database';

export interface AddonModScormUserNames {
  username: string;
  fullname: string;
}

const NO_TIME = '00:00:00';
/** What the site makes of the other values. */
const DERIVED = ['score_raw', 'status', 'total_time', 'session_time'];
/** Elements that a part finds as it has left them. */
const KEPT = [
  'cmi.core.lesson_location',
  'cmi.core.lesson_status',
  'cmi.core.score.raw',
  'cmi.core.score.max',
  'cmi.core.score.min',
  'cmi.core.exit',
  'cmi.suspend_data',
  'cmi.comments',
  'cmi.student_preference.language',
];
/**
 * Unlike the elements in KEPT, which fall back to an empty string, these start as '0' when nothing
 * is stored.
 */
const PREFERENCES = ['cmi.student_preference.audio', 'cmi.student_preference.speed', 'cmi.student_preference.text'];

/** The data of an attempt as the site would tell them: what is stored, and what each part starts with. */
export function buildUserData(
  tracks: AddonModScormOfflineTrack[],
  user: AddonModScormUserNames,
  scos?: AddonModScormScoRecord[],
): AddonModScormUserDataMap {
  const stored = new Map<number, AddonModScormDataMap>();
  for (const { userid, scoid, element, value, timemodified } of tracks) {
    // Starts at 0 so that Math.max below ends with the time of the latest track of the part.
    const data = stored.get(scoid) ?? { userid, scoid, timemodified: 0 };
    stored.set(scoid, data);
    // A later track of the same element replaces an earlier one, so the order of the tracks
    // matters.
    data[element] = value ?? '';
    data['timemodified'] = Math.max(Number(data['timemodified']), timemodified);
  }

  const launches = getLaunchUrlsFromScos(scos);
  // The set lists a part once even if it has tracks and is also in scos. Parts that have tracks
  // but are not in scos stay in the result.
  const ids = new Set([...stored.keys(), ...(scos?.map(({ id }) => id) ?? [])]);
  return Object.fromEntries(
    [...ids].map((scoid) => {
      const data = stored.get(scoid);
      // The empty status makes buildDefaultData answer 'ab-initio' for a part without tracks.
      const userdata = data ? formatInteractions(data) : { status: '', score_raw: '' };
      const defaultdata = buildDefaultData(userdata, user, launches[scoid]);
      Object.assign(userdata, {
        student_id: defaultdata['cmi.core.student_id'],
        student_name: defaultdata['cmi.core.student_name'],
        mode: defaultdata['cmi.core.lesson_mode'],
        credit: defaultdata['cmi.core.credit'],
        entry: defaultdata['cmi.core.entry'],
      });
      return [scoid, { scoid, userdata, defaultdata }];
    }),
  );
}

function buildDefaultData(
  data: AddonModScormDataMap,
  { username, fullname }: AddonModScormUserNames,
  launch?: string,
): AddonModScormDataMap {
  // With status 'incomplete' and exit 'suspend' the entry is 'resume', with another exit it is ''.
  // Without a status the exit doesn't count, and the entry is 'ab-initio'.
  const entry = data['cmi.core.exit'] === 'suspend' ? 'resume' : '';
  return {
    'cmi.core.student_id': username,
    'cmi.core.student_name': fullname,
    'cmi.core.lesson_mode': 'normal',
    'cmi.core.credit': 'credit',
    'cmi.core.entry': data['status'] ? entry : 'ab-initio',
    'cmi.student_data.mastery_score': scormIsset(data, 'masteryscore'),
    'cmi.student_data.max_time_allowed': scormIsset(data, 'max_time_allowed'),
    'cmi.student_data.time_limit_action': scormIsset(data, 'time_limit_action'),
    'cmi.core.total_time': scormIsset(data, 'cmi.core.total_time', NO_TIME),
    ...(launch !== undefined && { 'cmi.launch_data': launch }),
    ...Object.fromEntries(KEPT.map((element) => [element, scormIsset(data, element)])),
    ...Object.fromEntries(PREFERENCES.map((element) => [element, scormIsset(data, element, '0')])),
  };
}

/** The values with what the site makes of them. */
export function formatInteractions(data: AddonModScormDataMap): AddonModScormDataMap {
  const formatted: AddonModScormDataMap = { score_raw: '', status: '', total_time: NO_TIME, session_time: NO_TIME };
  for (const [element, value = ''] of Object.entries(data)) {
    // Derived values in the input are dropped and worked out again from the elements, so old ones
    // can't overwrite the new.
    if (DERIVED.includes(element)) continue;
    formatted[element] = value;
    // Both 'cmi.core.score.raw' and 'cmi.score.raw' reach the same case. The value itself stays
    // under its full name.
    switch (element.replace(/^cmi\.core\./, 'cmi.')) {
      case 'cmi.lesson_status':
      case 'cmi.completion_status':
        formatted['status'] = value === 'not attempted' ? 'notattempted' : value;
        break;
      case 'cmi.score.raw':
        // An empty score stays empty, which is not the same as 0. Text that is no number, such as
        // 'abc', counts as 0.
        formatted['score_raw'] = value === '' ? '' : CoreTextUtils.roundToDecimals(Number(value) || 0, 2);
        break;
      case 'cmi.session_time':
        formatted['session_time'] = value;
        break;
      case 'cmi.total_time':
        formatted['total_time'] = value;
        break;
    }
  }
  return formatted;
}

/** A copy without what the parts start with. */
export function removeDefaultData(data: AddonModScormUserDataMap): AddonModScormUserDataMap {
  // The loop below replaces defaultdata in place, so without the clone the caller's map would lose
  // it too.
  const copy = CoreUtils.clone(data);
  for (const sco of Object.values(copy)) sco.defaultdata = {};
  return copy;
}

export function getLaunchUrlsFromScos(scos: AddonModScormScoRecord[] = []): Record<number, string | undefined> {
  return Object.fromEntries(scos.map(({ id, launch }) => [id, launch]));
}

/** What the values have under a name, be it empty, or something else when they have nothing. */
export function scormIsset(
  data: AddonModScormDataMap,
  name: string,
  otherwise: AddonModScormDataValue = '',
): AddonModScormDataValue {
  // With ?? a stored '' is kept: an empty audio preference doesn't become '0'. Only null and
  // undefined give way to the other value.
  return data[name] ?? otherwise;
}

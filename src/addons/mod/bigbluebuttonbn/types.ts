import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';

/** A video meeting in the answer of "mod_bigbluebuttonbn_get_bigbluebuttonbns_by_courses". */
export interface AddonModBBBData {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
}

/** The answer of "mod_bigbluebuttonbn_meeting_info". Times are in seconds; 0 or absent when there are none. */
export interface AddonModBBBMeetingInfoWSResponse {
  openingtime?: number;
  closingtime?: number;
  startedat?: number;
  statusrunning: boolean;
  canjoin: boolean;
  ismoderator: boolean;
  moderatorcount?: number;
  participantcount?: number;
  /** Whether the count wants the plural. */
  moderatorplural?: boolean;
  participantplural?: boolean;
  /** 0 for no limit. */
  userlimit?: number;
  /** Why the user can't join. */
  statusmessage: string;
  features?: { name: string; isenabled: boolean }[];
}

export interface AddonModBBBMeetingInfo extends Omit<AddonModBBBMeetingInfoWSResponse, 'features'> {
  /** What the activity is for: "showroom" and "showrecordings". Absent on sites that don't say. */
  features?: Record<string, boolean>;
}

/** The answer of "mod_bigbluebuttonbn_get_join_url". */
export interface AddonModBBBGetJoinUrlWSResponse {
  join_url?: string;
  warnings?: CoreWSExternalWarning[];
}

/** The answer of "mod_bigbluebuttonbn_get_recordings". */
export interface AddonModBBBGetRecordingsWSResponse {
  tabledata?: AddonModBBBRecordingsTable;
  warnings?: CoreWSExternalWarning[];
}

export interface AddonModBBBRecordingsTable {
  columns: AddonModBBBRecordingsColumn[];
  /** The rows as JSON. */
  data: string;
}

export interface AddonModBBBRecordingsColumn {
  key: string;
  label: string;
  /** Such as "customDate", for a time in milliseconds. */
  formatter?: string;
  allowHTML?: boolean;
}

/** A recording by the keys of the columns. */
export type AddonModBBBRecordingRow = Record<string, string | number | boolean | null>;

export interface AddonModBBBRecordings extends AddonModBBBRecordingsTable {
  parsedData: AddonModBBBRecordingRow[];
}

/** A recording on the screen. */
export interface AddonModBBBRecording {
  name: string;
  playbackLabel: string;
  playbacks: AddonModBBBPlayback[];
  details: { label: string; value: string; allowHTML: boolean }[];
  expanded: boolean;
}

export interface AddonModBBBPlayback {
  name: string;
  url: string;
  icon: string;
}

import type { CoreTagFeedItem } from '@/core/features/tag/types';

/** The profile of a user. Which properties are set depends on what the user has filled in, and on who reads it. */
export interface CoreUserProfile {
  id: number;
  fullname: string;
  firstname?: string;
  lastname?: string;
  email?: string;
  address?: string;
  phone1?: string;
  phone2?: string;
  city?: string;
  /** The name of the country, in the app's language. */
  country?: string;
  /** Web page of the user. */
  url?: string;
  department?: string;
  institution?: string;
  idnumber?: string;
  /** Separated by commas. */
  interests?: string;
  description?: string;
  /** Name of a time zone, or `SITE_DEFAULT_TIMEZONE`. */
  timezone?: string;
  /** In seconds; 0 for never. */
  lastaccess?: number;
  profileimageurl?: string;
  profileimageurlsmall?: string;
  customfields?: CoreUserProfileField[];
  /** Only set in profiles of a course. */
  roles?: CoreUserRole[];
}

export interface CoreUserRole {
  roleid: number;
  name: string;
  shortname: string;
  sortorder?: number;
}

/** An entry in the list of participants. */
export interface CoreUserParticipant extends CoreUserProfile {
  /** In seconds; 0 for never. */
  lastcourseaccess?: number | null;
}

export interface CoreUserParticipantsResult {
  participants: CoreUserParticipant[];
  canLoadMore: boolean;
}

/** A preference to send. Without a value, the site deletes it. */
export interface CoreUserPreference {
  type: string;
  value?: string | null;
}

/**
 * A custom profile field. On a profile, it has the value of the user (`type`, `value`). In a form, it has the settings
 * for filling it in (`datatype` and the others).
 */
export interface CoreUserProfileField {
  type?: string;
  datatype?: string;
  shortname?: string;
  /** May hold HTML. */
  name?: string;
  value?: string | number | null;
  /** The value in the form in which it is shown. */
  displayvalue?: string | null;
  required?: boolean | number | string;
  /** Whether only administrators can change it. */
  locked?: boolean | number | string;
  defaultdata?: string | number | boolean | null;
  param1?: string | number | null;
  param2?: string | number | null;
  param3?: string | number | boolean | null;
}

/** An entry in the list of users who have an interest. */
export interface CoreUserTagFeedElement extends CoreTagFeedItem {
  user: Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>;
}

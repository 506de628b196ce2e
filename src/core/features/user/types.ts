import type { CoreTagFeedItem } from '@/core/features/tag/types';

/** What a site tells of a person. Much of it only to some people, or when it was filled in. */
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
  /** Only in the profile of a course. */
  roles?: CoreUserRole[];
}

export interface CoreUserRole {
  roleid: number;
  name: string;
  shortname: string;
  sortorder?: number;
}

/** Somebody in the list of a course. */
export interface CoreUserParticipant extends CoreUserProfile {
  /** In seconds; 0 for never. */
  lastcourseaccess?: number | null;
}

export interface CoreUserParticipantsResult {
  participants: CoreUserParticipant[];
  canLoadMore: boolean;
}

/** One preference as it is sent. Without a value, the site forgets it. */
export interface CoreUserPreference {
  type: string;
  value?: string | null;
}

/**
 * A field that a site added to the profiles of its users: either with the value that somebody has there (`type`, `value`), or as it is
 * filled in (`datatype` and the rest).
 */
export interface CoreUserProfileField {
  type?: string;
  datatype?: string;
  shortname?: string;
  /** May hold HTML. */
  name?: string;
  value?: string | number | null;
  /** The value as the site shows it. */
  displayvalue?: string | null;
  required?: boolean | number | string;
  /** Whether only the site's staff may fill it in. */
  locked?: boolean | number | string;
  defaultdata?: string | number | boolean | null;
  param1?: string | number | null;
  param2?: string | number | null;
  param3?: string | number | boolean | null;
}

/** A user in the list of those who are interested in something. */
export interface CoreUserTagFeedElement extends CoreTagFeedItem {
  user: Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>;
}

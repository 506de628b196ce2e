/** What the avatar reads of the records that sites send about people. Each kind of record has its own names for it. */
export interface CoreUserAvatarData {
  id?: number;
  userid?: number;
  courseid?: number;
  fullname?: string;
  userfullname?: string;
  firstname?: string;
  lastname?: string;
  profileimageurl?: string;
  userprofileimageurl?: string;
  userpictureurl?: string;
  profileimageurlsmall?: string;
  urls?: { profileimage?: string };
  isonline?: boolean | number | string | null;
  /** In seconds. */
  lastaccess?: number | null;
}

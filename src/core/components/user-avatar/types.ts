/**
 * The properties that the avatar reads from data about a user. Web services have different names for the same property.
 */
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

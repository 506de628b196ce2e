import { THEME_IMAGE_PATH } from '@/protocol';
import { enterCourse, isEnrolled, teaches } from '../course-access';
import { draftArea, picturePath } from '../data/files';
import { preferencesOf, PROFILE_FIELDS, profileOf } from '../data/profiles';
import { fullName, type SiteUser } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/** What people may know of each other. */
export const describeUser = (user: SiteUser, context: CallContext) => {
  const { fields = {}, lastSeen, ...profile } = profileOf(user.username), picture = pictureUrl(user, context);
  return {
    id: user.id,
    username: user.username,
    firstname: user.firstname,
    lastname: user.lastname,
    fullname: fullName(user),
    email: user.email,
    city: user.city,
    country: user.country,
    ...profile,
    descriptionformat: 1,
    lastaccess: lastSeen === undefined ? 0 : Math.floor(Date.now() / 1000) - lastSeen,
    profileimageurl: picture,
    profileimageurlsmall: picture,
    customfields: PROFILE_FIELDS.filter(({ shortname }) => fields[shortname] !== undefined)
      .map(({ datatype, shortname, name }) => ({ type: datatype, shortname, name, value: fields[shortname] })),
  };
};

export function pictureUrl(user: SiteUser, { fileUrl, site }: Pick<CallContext, 'fileUrl' | 'site'>): string {
  if (user.hasNoPicture) return `${site.url}${THEME_IMAGE_PATH}/boost/core/1/u/f1`;
  return fileUrl(picturePath(user)) + (user.pictureRevision ? `?rev=${user.pictureRevision}` : '');
}

/** Teachers first, as the site sorts them. Guests don't get to see them. */
function describeParticipants(courseId: number, context: CallContext) {
  const course = enterCourse(courseId, context);
  if (!teaches(context.user, course) && !isEnrolled(context.user, course)) {
    throw new SiteRefusal('nopermissions', 'Sorry, but you do not currently have permissions to do that (View participants).');
  }
  return [...course.teachers, ...course.students].map((username) => {
    const user = describeUser(context.site.user(username), context), isTeacher = course.teachers.includes(username);
    const role = isTeacher ? { roleid: 3, name: '', shortname: 'editingteacher', sortorder: 0 } : { roleid: 5, name: '', shortname: 'student', sortorder: 0 };
    return { ...user, lastcourseaccess: user.lastaccess, roles: [role] };
  });
}

const preference = recordOf({ type: text, value: optional(text) });

export const user: SiteFunctions = {
  core_user_get_users_by_field: siteFunction(
    { field: oneOf('id', 'username', 'email'), values: listOf(text) },
    ({ field, values }, context) => context.site.users
      .filter((candidate) => values.includes(String(candidate[field])))
      .map((found) => describeUser(found, context)),
  ),

  core_user_get_course_user_profiles: siteFunction({ userlist: listOf(recordOf({ userid: int, courseid: int })) }, ({ userlist }, context) =>
    userlist.flatMap(({ userid, courseid }) =>
      describeParticipants(courseid, context).filter(({ id }) => id === userid))),

  core_enrol_get_enrolled_users: siteFunction(
    { courseid: int, options: optional(listOf(recordOf({ name: text, value: text })), []) },
    ({ courseid, options }, context) => {
      const { limitfrom = 0, limitnumber = Infinity } = Object.fromEntries(options.map(({ name, value }) => [name, Number(value)]));
      return describeParticipants(courseid, context).slice(limitfrom, limitfrom + limitnumber);
    },
  ),

  core_enrol_search_users: siteFunction(
    { courseid: int, search: text, searchanywhere: flag, page: int, perpage: int },
    ({ courseid, search, searchanywhere, page, perpage }, context) => {
      const wanted = search.toLowerCase();
      return describeParticipants(courseid, context)
        .filter(({ fullname }) => searchanywhere ? fullname.toLowerCase().includes(wanted) : fullname.toLowerCase().startsWith(wanted))
        .slice(page * perpage, (page + 1) * perpage);
    },
  ),

  core_user_get_user_preferences: siteFunction({ name: text }, ({ name }, { site, user: caller }) => ({
    preferences: [{ name, value: preferencesOf(site, caller.id).get(name) ?? null }],
    warnings: [],
  })),

  core_user_update_user_preferences: siteFunction(
    { userid: int, preferences: listOf(preference), emailstop: optional(int) },
    ({ userid, preferences }, { site, user: caller }) => {
      if (userid !== caller.id) throw new SiteRefusal('cannoteditotherpreferences', 'You can only change your own preferences.');
      const own = preferencesOf(site, userid);
      for (const { type, value } of preferences) {
        if (value === undefined) own.delete(type);
        else own.set(type, value);
      }
      return null;
    },
  ),

  core_user_update_picture: siteFunction({ draftitemid: int, delete: flag, userid: int }, ({ draftitemid, userid }, context) => {
    const { site, user: caller } = context, [upload] = site.files.list(draftArea(caller, draftitemid));
    if (userid !== caller.id || !upload) return { success: false, warnings: [] };

    caller.pictureFile = upload.path.slice(upload.path.lastIndexOf('/') + 1);
    caller.hasNoPicture = false;
    caller.pictureRevision = (caller.pictureRevision ?? 0) + 1;
    site.files.add(picturePath(caller), upload.content);
    return { success: true, profileimageurl: pictureUrl(caller, context), warnings: [] };
  }),

  core_user_view_user_profile: siteFunction({ userid: int, courseid: optional(int) }, () => ({ status: true, warnings: [] })),

  core_user_view_user_list: siteFunction({ courseid: int }, () => ({ status: true, warnings: [] })),

  core_user_agree_site_policy: siteFunction({}, (_, { user: caller }) => {
    const isNew = caller.sessionProblem === 'sitepolicynotagreed';
    if (isNew) caller.sessionProblem = undefined;
    const warning = { item: 'user', itemid: caller.id, warningcode: 'alreadyagreed', message: 'The user already agreed' };
    return { status: isNew, warnings: isNew ? [] : [warning] };
  }),

  core_user_remove_user_device: siteFunction({ uuid: text, appid: text }, () => ({ removed: true, warnings: [] })),
};

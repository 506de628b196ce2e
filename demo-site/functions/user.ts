/*
 * Answers the calls about people: profiles, participants, preferences, pictures, the policy
 * agreement and devices. Descriptions come from `describeUser`, which joins an account with its
 * profile; for participants, `findParticipants` first checks access and `describeParticipant` then
 * adds the role. Writes apply to the caller: the preference and picture calls turn down other user
 * ids, and the device calls match the caller's id together with the uuid. They change the stored
 * objects in place, so their effect shows in later reads.
 */
import { THEME_IMAGE_PATH } from '@/protocol';
import { enterCourse, findCourse, isEnrolled, teaches } from '../course-access';
import { crowdMember } from '../data/crowd';
import { registeredDevices } from '../data/devices';
import { draftArea, picturePath } from '../data/files';
import { preferencesOf, PROFILE_FIELDS, profileOf } from '../data/profiles';
import { fullName, type SiteUser } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/** What users can see of each other. */
export const describeUser = (user: SiteUser, context: CallContext) => {
  // `lastSeen` is the number of seconds since the last visit. Without a value in the profile,
  // callers count as present right now (0) and others as not seen, which becomes a `lastaccess` of
  // 0 below. It is taken out here, like `fields`, so that the spread of `profile` doesn't pass on
  // the raw values.
  const { fields = {}, lastSeen = user === context.user ? 0 : undefined, ...profile } = profileOf(user.username);
  const picture = pictureUrl(user, context);
  // The profile is spread after the account, so a profile value replaces an account value of the
  // same name.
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
    customfields: PROFILE_FIELDS.filter(({ shortname }) => fields[shortname] !== undefined).map(
      ({ datatype, shortname, name }) => ({ type: datatype, shortname, name, value: fields[shortname] }),
    ),
  };
};

/**
 * The revision changes the address after an upload, even if the new file has the name of the old
 * one, so that a cached picture isn't shown again. Revision 2 ends in `?rev=2`; a missing revision
 * adds nothing.
 */
export function pictureUrl(user: SiteUser, { fileUrl, site }: Pick<CallContext, 'fileUrl' | 'site'>): string {
  if (user.hasNoPicture) return `${site.url}${THEME_IMAGE_PATH}/boost/core/1/u/f1`;
  return fileUrl(picturePath(user)) + (user.pictureRevision ? `?rev=${user.pictureRevision}` : '');
}

/** All users of a course in the order of the site: teachers first. Guests can't see them. */
function findParticipants(courseId: number, context: CallContext): SiteUser[] {
  const { site, user } = context;
  // Entering the course isn't enough to see its participants: the user must also teach it or be
  // enrolled.
  const course = enterCourse(courseId, context);
  if (!teaches(user, course) && !isEnrolled(user, course)) {
    throw new SiteRefusal(
      'nopermissions',
      'Sorry, but you do not currently have permissions to do that (View participants).',
    );
  }
  // Callers cut pages from this list, so its order must not change between requests.
  return [...course.teachers, ...course.students].map((username) => site.user(username));
}

/**
 * Expects a user from `findParticipants`, because anyone who isn't among the course's teachers is
 * described as a student. The role is looked up per course, so the same person can teach one
 * course and study in another.
 */
function describeParticipant(user: SiteUser, courseId: number, context: CallContext) {
  const described = describeUser(user, context);
  const isTeacher = findCourse(courseId, context).teachers.includes(user.username);
  const role = isTeacher
    ? { roleid: 3, name: '', shortname: 'editingteacher', sortorder: 0 }
    : { roleid: 5, name: '', shortname: 'student', sortorder: 0 };
  return { ...described, lastcourseaccess: described.lastaccess, roles: [role] };
}

const device = { uuid: text, appid: text };
/**
 * A missing `value` asks for the preference to be deleted.
 */
const preference = recordOf({ type: text, value: optional(text) });

/**
 * In the lookup by field, the wanted values are texts, so a candidate's field is compared as text:
 * id 7 matches "7". Crowd members are looked up value by value, with a number for ids, and the
 * filter then drops those whose wanted field doesn't match. Results follow the order of the
 * candidates, not that of the values.
 */
export const user: SiteFunctions = {
  core_user_get_users_by_field: siteFunction(
    { field: oneOf('id', 'username', 'email'), values: listOf(text) },
    ({ field, values }, context) =>
      [...context.site.users, ...values.flatMap((value) => crowdMember(field === 'id' ? Number(value) : value) ?? [])]
        .filter((candidate) => values.includes(String(candidate[field])))
        .map((found) => describeUser(found, context)),
  ),

  core_user_get_course_user_profiles: siteFunction(
    { userlist: listOf(recordOf({ userid: int, courseid: int })) },
    ({ userlist }, context) =>
      userlist.flatMap(({ userid, courseid }) =>
        findParticipants(courseid, context)
          .filter(({ id }) => id === userid)
          .map((found) => describeParticipant(found, courseid, context)),
      ),
  ),

  core_enrol_get_enrolled_users: siteFunction(
    { courseid: int, options: optional(listOf(recordOf({ name: text, value: text })), []) },
    ({ courseid, options }, context) => {
      // Options come as pairs of texts: a `limitfrom` of "20" and a `limitnumber` of "10" give the
      // participants from 20 to 29. Without options, the cut from 0 to Infinity keeps the entire
      // list. If a name occurs twice, the last value counts.
      const { limitfrom = 0, limitnumber = Infinity } = Object.fromEntries(
        options.map(({ name, value }) => [name, Number(value)]),
      );
      const page = findParticipants(courseid, context).slice(limitfrom, limitfrom + limitnumber);
      return page.map((participant) => describeParticipant(participant, courseid, context));
    },
  ),

  core_enrol_search_users: siteFunction(
    { courseid: int, search: text, searchanywhere: flag, page: int, perpage: int },
    ({ courseid, search, searchanywhere, page, perpage }, context) => {
      const wanted = search.toLowerCase();
      // Pages are cut from the matches and not from all participants: page 2 with 10 per page
      // holds the matches from 20 to 29.
      return findParticipants(courseid, context)
        .filter((participant) => {
          const name = fullName(participant).toLowerCase();
          return searchanywhere ? name.includes(wanted) : name.startsWith(wanted);
        })
        .slice(page * perpage, (page + 1) * perpage)
        .map((participant) => describeParticipant(participant, courseid, context));
    },
  ),

  core_user_get_user_preferences: siteFunction({ name: text }, ({ name }, { site, user: caller }) => ({
    preferences: [{ name, value: preferencesOf(site, caller.id).get(name) ?? null }],
    warnings: [],
  })),

  core_user_update_user_preferences: siteFunction(
    { userid: int, preferences: listOf(preference), emailstop: optional(int) },
    ({ userid, preferences, emailstop }, { site, user: caller }) => {
      // Checked before the first change, so that a refused request leaves both the email setting
      // and the preferences as they were.
      if (userid !== caller.id)
        throw new SiteRefusal('cannoteditotherpreferences', 'You can only change your own preferences.');
      // 0 turns notifications on again and another number turns them off; if the parameter is left
      // out, the setting stays.
      if (emailstop !== undefined) caller.wantsNoNotifications = !!emailstop;
      const own = preferencesOf(site, userid);
      // Entries apply in order, so the last one for a type wins. A deleted preference reads as
      // null afterwards.
      for (const { type, value } of preferences) {
        if (value === undefined) own.delete(type);
        else own.set(type, value);
      }
      return null;
    },
  ),

  core_user_update_picture: siteFunction(
    { draftitemid: int, delete: flag, userid: int },
    ({ draftitemid, userid }, context) => {
      const { site, user: caller } = context;
      // The first file of the draft area is taken as the new picture; if the area is empty,
      // `upload` is undefined and the call reports no success.
      const [upload] = site.files.list(draftArea(caller, draftitemid));
      if (userid !== caller.id || !upload) return { success: false, warnings: [] };

      // Keeps the file name: "a/b/me.png" gives "me.png". A path without a slash stays whole,
      // because -1 + 1 is 0.
      caller.pictureFile = upload.path.slice(upload.path.lastIndexOf('/') + 1);
      // Without this, `pictureUrl` would go on giving the image of the theme.
      caller.hasNoPicture = false;
      // A missing revision counts as 0, so the first upload gets revision 1. It has to rise before
      // `pictureUrl` builds the address for the reply.
      caller.pictureRevision = (caller.pictureRevision ?? 0) + 1;
      site.files.add(picturePath(caller), upload.content);
      return { success: true, profileimageurl: pictureUrl(caller, context), warnings: [] };
    },
  ),

  core_user_view_user_profile: siteFunction({ userid: int, courseid: optional(int) }, () => ({
    status: true,
    warnings: [],
  })),

  core_user_view_user_list: siteFunction({ courseid: int }, () => ({ status: true, warnings: [] })),

  core_user_agree_site_policy: siteFunction({}, (_, { user: caller }) => {
    // Other session problems stay as they are. A second call finds nothing to clear and answers
    // with the warning.
    const isNew = caller.sessionProblem === 'sitepolicynotagreed';
    if (isNew) caller.sessionProblem = undefined;
    const warning = {
      item: 'user',
      itemid: caller.id,
      warningcode: 'alreadyagreed',
      message: 'The user already agreed',
    };
    return { status: isNew, warnings: isNew ? [] : [warning] };
  }),

  core_user_add_user_device: siteFunction(
    { ...device, name: text, model: text, platform: text, version: text, pushid: text, publickey: optional(text) },
    (added, { site, user: caller }) => {
      const devices = site.state(registeredDevices);
      const own = devices.filter(({ userid }) => userid === caller.id);
      // Determined from the entries before the new one is stored; afterwards, the push id would be
      // found in any case.
      const hasPushId = own.some(({ pushid }) => pushid === added.pushid);
      // User and uuid must both match for an entry to be replaced, so two users who share a device
      // keep one entry each.
      const others = devices.filter(({ userid, uuid }) => userid !== caller.id || uuid !== added.uuid);
      // Replaces the contents of the list in place, because the other device calls read this same
      // list from the site's state.
      devices.splice(0, devices.length, ...others, {
        ...added,
        userid: caller.id,
        timemodified: Math.floor(site.now() / 1000),
      });
      // The warnings are a list within a list: `[[]]` for a new push id and `[[warning]]` for a
      // known one. The device is stored in both cases.
      return [
        hasPushId
          ? [
              {
                item: added.pushid,
                warningcode: 'existingkeyforthisuser',
                message: 'This key is already stored for this user',
              },
            ]
          : [],
      ];
    },
  ),

  core_user_update_user_device_public_key: siteFunction(
    { ...device, publickey: text },
    ({ uuid, publickey }, { site, user: caller }) => {
      const found = site.state(registeredDevices).find((known) => known.userid === caller.id && known.uuid === uuid);
      if (!found)
        return {
          status: false,
          warnings: [{ item: uuid, warningcode: 'devicedoesnotexist', message: 'Could not find a device' }],
        };
      // `found` is the stored entry itself, so this assignment changes the registration.
      found.publickey = publickey;
      return { status: true, warnings: [] };
    },
  ),

  core_user_remove_user_device: siteFunction(device, ({ uuid }, { site, user: caller }) => {
    const devices = site.state(registeredDevices);
    const index = devices.findIndex((known) => known.userid === caller.id && known.uuid === uuid);
    if (index < 0)
      return {
        removed: false,
        warnings: [{ item: uuid, warningcode: 'devicedoesnotexist', message: 'Could not find a device' }],
      };
    devices.splice(index, 1);
    return { removed: true, warnings: [] };
  }),
};

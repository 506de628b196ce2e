import { picturePath } from '../data/files';
import { fullName, type SiteUser } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { listOf, oneOf, text } from '../parameters';

/** What people may know of each other. */
export const describeUser = (user: SiteUser, { fileUrl }: CallContext) => ({
  id: user.id,
  username: user.username,
  firstname: user.firstname,
  lastname: user.lastname,
  fullname: fullName(user),
  email: user.email,
  city: user.city,
  country: user.country,
  profileimageurl: fileUrl(picturePath(user)),
  profileimageurlsmall: fileUrl(picturePath(user)),
});

export const user: SiteFunctions = {
  core_user_get_users_by_field: siteFunction(
    { field: oneOf('id', 'username', 'email'), values: listOf(text) },
    ({ field, values }, context) => context.site.users
      .filter((candidate) => values.includes(String(candidate[field])))
      .map((found) => describeUser(found, context)),
  ),

  core_user_agree_site_policy: siteFunction({}, (_, { user: caller }) => {
    const isNew = caller.sessionProblem === 'sitepolicynotagreed';
    if (isNew) caller.sessionProblem = undefined;
    const warning = { item: 'user', itemid: caller.id, warningcode: 'alreadyagreed', message: 'The user already agreed' };
    return { status: isNew, warnings: isNew ? [] : [warning] };
  }),

  core_user_remove_user_device: siteFunction({ uuid: text, appid: text }, () => ({ removed: true, warnings: [] })),
};

/*
 * Lists a user's notifications, marks them as read and describes which channels deliver them.
 * Access to stored notifications goes through one helper that refuses any user but their owner,
 * and marking changes the objects it returns. A timeread of 0 means unread, and a greater value is
 * the time of reading in seconds. Preferences are put together from the fixed tables of channels
 * and kinds, the user's stored choices and the site's version.
 */
import type { AddonNotificationsPreferences, AddonNotificationsRecord } from '@/addons/notifications/types';
import { notificationsOf, type SiteNotification } from '../data/notifications';
import { preferencesOf } from '../data/profiles';
import { fullName, type SiteUser } from '../data/users';
import { type CallContext, type SiteFunction, type SiteFunctions, siteFunction } from '../function';
import { oldMessages } from '../messages/old-messages';
import { flag, int, oneOf, optional } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';

/** Since release 4.0, the settings no longer depend on whether a user is logged in. */
const NEW_SINCE = 2022041900;

/**
 * The names are the identifiers used throughout: byDefault, forced and disallowed refer to them,
 * and so do the comma-separated lists in stored preferences. A renamed channel has to be renamed
 * there too.
 */
const PROCESSORS = [
  { name: 'popup', displayname: 'Web', hassettings: false },
  { name: 'email', displayname: 'Email', hassettings: false },
  { name: 'airnotifier', displayname: 'Mobile', hassettings: true },
];

/**
 * The types of notifications by component. "forced" and "disallowed" are settings of the site that users can't change.
 */
const KINDS: {
  component: string;
  /**
   * The key becomes part of the preference names, such as
   * message_provider_mod_quiz_confirmation_enabled, so changing it would detach the choices users
   * have stored. The names in byDefault count only until a choice is stored.
   */
  kinds: { name: string; key: string; byDefault: string[]; forced?: string; disallowed?: string }[];
}[] = [
  {
    component: 'Assignment',
    kinds: [{ name: 'Assignment notifications', key: 'mod_assign_assign_notification', byDefault: ['popup', 'email'] }],
  },
  {
    component: 'Forum',
    kinds: [
      { name: 'Subscribed forum posts', key: 'mod_forum_posts', byDefault: ['email', 'airnotifier'] },
      { name: 'Subscribed forum digests', key: 'mod_forum_digests', byDefault: ['email'], disallowed: 'airnotifier' },
    ],
  },
  {
    component: 'Quiz',
    kinds: [
      { name: 'Confirmation of your own quiz submissions', key: 'mod_quiz_confirmation', byDefault: ['popup'] },
      {
        name: 'Warning when your quiz attempt becomes overdue',
        key: 'mod_quiz_attempt_overdue',
        byDefault: ['popup', 'airnotifier'],
      },
    ],
  },
  {
    component: 'System',
    kinds: [
      {
        name: 'New login notifications',
        key: 'kestro_newlogin',
        byDefault: ['email', 'airnotifier'],
        forced: 'airnotifier',
      },
      { name: 'Notices about the site', key: 'kestro_notices', byDefault: ['popup'] },
    ],
  },
];

/**
 * Runs only through core_message_get_messages, which picks it by type; it isn't registered under a
 * name of its own.
 */
const list = siteFunction(
  {
    useridto: int,
    useridfrom: int,
    type: oneOf('notifications'),
    read: int,
    newestfirst: flag,
    limitfrom: int,
    limitnum: int,
  },
  ({ useridto, read, limitfrom, limitnum }, context) => {
    // A read of 2 keeps everything, 1 keeps what has been read and any other number keeps what
    // hasn't. For example, with read 0 and timeread 0 both comparisons give false, so they are
    // equal and the notification stays. The filter also makes a copy, so sorting doesn't touch the
    // stored order.
    const found = ownNotifications(useridto, context)
      .filter(({ timeread }) => read === 2 || (read === 1) === timeread > 0)
      .sort((a, b) => b.timecreated - a.timecreated);
    // The page is cut after sorting: limitfrom 20 and limitnum 10 give positions 20 to 29. A start
    // beyond the end gives an empty list.
    return {
      messages: found.slice(limitfrom, limitfrom + limitnum).map((found) => describe(found, context)),
      warnings: [],
    };
  },
);

export const notifications: SiteFunctions = {
  /** The site has a single function for messages and notifications. */
  core_message_get_messages: {
    isOpen: false,
    run: (params, context) => {
      // The type is read from the raw parameters, because the two functions declare different ones
      // and each checks its own in run. The cast narrows both to functions that need a login, so
      // that run accepts this context.
      const { run } = (
        params['type'] === 'notifications' ? list : oldMessages['core_message_get_messages']
      ) as SiteFunction & { isOpen: false };
      return run(params, context);
    },
  },

  core_message_get_unread_notification_count: siteFunction(
    { useridto: int },
    ({ useridto }, context) => ownNotifications(useridto, context).filter(({ timeread }) => !timeread).length,
  ),

  core_message_mark_notification_read: siteFunction(
    { notificationid: int, timeread: optional(int) },
    ({ notificationid, timeread }, context) => {
      // The search covers just the caller's notifications, so the id of somebody else's is
      // reported as a missing record, like one that doesn't exist.
      const found = ownNotifications(context.user.id, context).find(({ id }) => id === notificationid);
      if (!found) throw missingRecord('notifications');
      // A time of 0 would mean unread, so it is treated like an omitted one and replaced by the
      // current time, converted from milliseconds to seconds.
      found.timeread = timeread || Math.floor(context.site.now() / 1000);
      return { notificationid, warnings: [] };
    },
  ),

  core_message_mark_all_notifications_as_read: siteFunction(
    { useridto: int, useridfrom: optional(int) },
    ({ useridto }, context) => {
      // The assignment only happens where timeread is 0, so notifications read earlier keep their
      // time.
      for (const notification of ownNotifications(useridto, context))
        notification.timeread ||= Math.floor(context.site.now() / 1000);
      return true;
    },
  ),

  core_message_get_user_notification_preferences: siteFunction({ userid: optional(int) }, (_, { site, user }) => {
    const chosen = preferencesOf(site, user.id);
    // Versions are compared as numbers, and one equal to NEW_SINCE counts as new. The result
    // decides the shape of each channel's entry below.
    const isOld = Number(site.version) < NEW_SINCE;
    const preferences: AddonNotificationsPreferences = {
      disableall: !!user.wantsNoNotifications,
      processors: PROCESSORS,
      components: KINDS.map(({ component, kinds }) => ({
        displayname: component,
        notifications: kinds.map(({ name, key, byDefault, forced, disallowed }) => {
          // The defaults apply only if nothing is stored. An empty stored string is a choice too:
          // splitting it gives one empty name, which matches no channel, so everything is off.
          const getNames = (suffix: string): string[] =>
            chosen.get(`message_provider_${key}_${suffix}`)?.split(',') ?? byDefault;
          return {
            displayname: name,
            preferencekey: `message_provider_${key}`,
            processors: PROCESSORS.map((processor) => {
              // A channel is locked if the site forces or disallows it for this kind. Kinds with
              // neither have two undefined entries here, which match no name.
              const locked = [forced, disallowed].includes(processor.name);
              // Locked channels ignore what the user has stored: they are on if forced and off if
              // disallowed. So airnotifier is on for kestro_newlogin and off for
              // mod_forum_digests, whatever the preferences contain.
              const isOn = (suffix: string): boolean =>
                locked ? processor.name === forced : getNames(suffix).includes(processor.name);
              // Older sites report two switches, each from its own preference with the suffix
              // loggedin or loggedoff. Newer ones report a single switch from the suffix enabled.
              return {
                name: processor.name,
                displayname: processor.displayname,
                locked,
                userconfigured: 1,
                ...(isOld
                  ? {
                      loggedin: { name: 'loggedin', checked: isOn('loggedin') },
                      loggedoff: { name: 'loggedoff', checked: isOn('loggedoff') },
                    }
                  : { enabled: isOn('enabled') }),
              };
            }),
          };
        }),
      })),
    };
    return { preferences: { userid: user.id, ...preferences }, warnings: [] };
  }),
};

/**
 * The id has to be the caller's own, with no exception for teachers or admins. The functions above
 * rely on this check and have none themselves.
 */
function ownNotifications(userId: number, { site, user }: CallContext): SiteNotification[] {
  if (userId !== user.id) throw new SiteRefusal('accessdenied', 'These are the notifications of somebody else.');
  return notificationsOf(site, userId);
}

/**
 * Turns a stored notification into the record for the app. The context's user is named as the
 * recipient, which is right because the list has already been limited to the caller's own
 * notifications.
 */
function describe(
  {
    id,
    useridto,
    useridfrom,
    subject,
    text,
    summary = '',
    component,
    eventtype,
    contexturl,
    customdata,
    timecreated,
    timeread,
  }: SiteNotification,
  { site, user }: CallContext,
): AddonNotificationsRecord {
  // Ids of 0 or below stand for the site itself. They have no user to look up, so the record gets
  // a fixed sender name instead.
  const sender: SiteUser | undefined = useridfrom > 0 ? site.user(useridfrom) : undefined;
  // The plain text is the HTML without its tags: "<p>Hi <b>you</b></p>" becomes "Hi you". Without
  // a summary, the short message is the full HTML text. Custom data is sent as a JSON string, "{}"
  // if there is none.
  const record = {
    id,
    useridfrom,
    useridto,
    subject,
    timecreated,
    timeread,
    component,
    eventtype,
    userfromfullname: sender ? fullName(sender) : 'Do not reply to this email',
    usertofullname: fullName(user),
    text,
    fullmessage: text.replace(/<[^>]*>/g, ''),
    fullmessageformat: 1,
    fullmessagehtml: text,
    smallmessage: summary || text,
    notification: 1,
    contexturl: contexturl ?? null,
    contexturlname: null,
    customdata: JSON.stringify(customdata ?? {}),
  };
  return record;
}

/*
 * Keeps the notifications of the demo site in one array for all users, held by the site's state.
 * notificationsOf fills in samples for a user who has none yet and then returns that user's share.
 * New entries go through notify, which assigns the id, so other code should not push to the array
 * itself.
 */
import type { DemoSite } from '../site';

/** A notification for a user. */
export interface SiteNotification {
  id: number;
  useridto: number;
  /** Id of the user who has caused it. -10 if the site itself has sent it. */
  useridfrom: number;
  subject: string;
  /** HTML. */
  text: string;
  /** A summary in one line. */
  summary?: string;
  component: string;
  eventtype: string;
  contexturl?: string;
  customdata?: Record<string, unknown>;
  /** In seconds. */
  timecreated: number;
  timeread: number;
}

const HOUR = 3600;
const DAY = 24 * HOUR;
const NO_REPLY = -10;

/**
 * A sample without recipient or absolute time, so that it can be reused for each user. Without a
 * sender it comes from the site itself, and the path is relative to the site's address.
 */
type Template = [
  hoursAgo: number,
  from: string | undefined,
  subject: string,
  text: string,
  component: string,
  eventtype: string,
  path?: string,
  customdata?: Record<string, unknown>,
];

const FRESH: Template[] = [
  [
    0.3,
    'teacher',
    'Your arch is awaited',
    'Tomás Ribeiro has opened <b>Draw your arch</b>. A sketch by hand is fine.',
    'mod_assign',
    'assign_notification',
    '/mod/assign/view.php?id=224',
  ],
  [
    2,
    'mei',
    'Re: Which bridge do you cross most?',
    'Mei Lin: The one behind the station. It sings when a train comes.',
    'mod_forum',
    'posts',
    '/course/view.php?id=2',
  ],
  [
    5,
    undefined,
    'Ten questions on beams',
    'You have finished the quiz. Your answers are on their way to your teacher.',
    'mod_quiz',
    'confirmation',
    '/mod/quiz/view.php?id=213',
  ],
  [
    26,
    'teacher',
    'The excursion leaves at eight',
    'Bring boots. See https://demo.example/boots for the good ones.',
    'kestro',
    'instantmessage',
    '/course/view.php?id=3',
  ],
  [
    30,
    undefined,
    'New device',
    'Somebody has logged in to your account from a new device. If it was you, there is nothing to do.',
    'kestro',
    'newlogin',
  ],
  [
    75,
    undefined,
    'Planned maintenance',
    'The site is closed on Sunday between two and four.',
    'kestro',
    'notices',
    undefined,
    { extendedtext: 'Sunday, 2:00 to 4:00.' },
  ],
];
/** Number of older notifications. There are so many that the app has to load them page by page. */
const OLD = 45;

/**
 * The initial, empty list. The function itself is what gets passed to site.state, so both callers
 * below have to pass this same function to reach the same array.
 */
export function notifications(): SiteNotification[] {
  return [];
}

/** The notifications of a user. The first call creates them. */
export function notificationsOf(site: DemoSite, userId: number): SiteNotification[] {
  const all = site.state(notifications);
  const own = all.filter(({ useridto }) => useridto === userId);
  // A single entry for the user is enough to skip the samples, even one that notify added earlier.
  if (own.length) return own;

  const now = Math.floor(site.now() / 1000);
  FRESH.forEach(([hoursAgo, from, subject, text, component, eventtype, path, customdata]) => {
    const useridfrom = from ? site.user(from).id : NO_REPLY;
    // Nobody is notified of their own actions. This return only skips one sample: the teacher gets
    // four of the six, Mei five.
    if (useridfrom === userId) return;
    // An entry without a path keeps contexturl undefined instead of getting the bare site address.
    // An age of 0.3 hours becomes 1080 seconds.
    notify(site, {
      useridto: userId,
      useridfrom,
      subject,
      text: `<p>${text}</p>`,
      summary: text,
      component,
      eventtype,
      customdata,
      contexturl: path && site.url + path,
      timecreated: now - Math.round(hoursAgo * HOUR),
    });
  });
  // The digests start at five days, behind the oldest sample above (75 hours), and reach back 49
  // days. The first 30 stay unread; from index 31 on they are read, four days after they were
  // created: number 31 was created 35 days ago and read 31 days ago.
  for (let index = 1; index <= OLD; index++) {
    notify(site, {
      useridto: userId,
      useridfrom: NO_REPLY,
      subject: `What happened in week ${index}`,
      text: '<p>Three new posts, and one of them about rust.</p>',
      component: 'kestro',
      eventtype: 'digest',
      timecreated: now - (index + 4) * DAY,
      timeread: index > 30 ? now - index * DAY : 0,
    });
  }
  // Filters again because own was taken before the samples were added. This relies on notify
  // having pushed to the very array that all refers to.
  return all.filter(({ useridto }) => useridto === userId);
}

export function notify(
  site: DemoSite,
  notification: Omit<SiteNotification, 'id' | 'timeread'> & { timeread?: number },
): SiteNotification {
  const all = site.state(notifications);
  // A given timeread replaces the 0, which stands for unread. The id comes last and counts the
  // entries of all users together, so it stays unique only as long as nothing is removed from the
  // array.
  const added = { timeread: 0, ...notification, id: all.length + 1 };
  all.push(added);
  return added;
}

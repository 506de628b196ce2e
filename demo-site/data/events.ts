/** An event of the site's calendar. Times are in seconds. */
export interface SiteEvent {
  id: number;
  name: string;
  description: string;
  location: string;
  eventtype: 'site' | 'category' | 'course' | 'group' | 'user';
  timestart: number;
  timeduration: number;
  timemodified: number;
  courseid?: number;
  groupid?: number;
  categoryid?: number;
  /** Id of the user who has created the event. Only this user sees it if it belongs to nothing else. */
  userid: number;
  /** For repeated events: id of the first one. */
  repeatid?: number;
}

const HOUR = 3600;
const DAY = 24 * HOUR;

/** A time in seconds, given by the number of days from today and the hour. */
const at = (days: number, hour: number): number => {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date.setHours(hour, 0, 0, 0) / 1000;
};

type Entry = Pick<SiteEvent, 'name' | 'eventtype' | 'timestart'> & Partial<SiteEvent>;

export function events(): SiteEvent[] {
  const entries: Entry[] = [
    { name: 'The library is closed', eventtype: 'site', timestart: at(1, 0), timeduration: 2 * DAY - 60 },
    {
      name: 'Excursion to the harbour',
      eventtype: 'course',
      courseid: 90,
      timestart: at(3, 9),
      timeduration: 6 * HOUR,
      location: 'Harbour gate 4',
      description: '<p>Bring a jacket, and something to draw with.</p>',
    },
    { name: 'Office hour', eventtype: 'course', courseid: 2, timestart: at(0, 23), timeduration: HOUR / 2 },
    { name: 'Day of the arts', eventtype: 'category', categoryid: 1, timestart: at(9, 10), timeduration: 8 * HOUR },
    { name: 'Dentist', eventtype: 'user', userid: 9, timestart: at(2, 15), timeduration: HOUR },
    ...[0, 7, 14, 21].map((days): Entry => ({
      name: 'Choir',
      eventtype: 'course',
      courseid: 90,
      timestart: at(days + 1, 19),
      timeduration: 2 * HOUR,
      repeatid: 7006,
    })),
  ];
  return entries.map((entry, index) => ({
    id: 7001 + index,
    description: '',
    location: '',
    timeduration: 0,
    timemodified: at(-5, 12),
    userid: 4,
    ...entry,
  }));
}

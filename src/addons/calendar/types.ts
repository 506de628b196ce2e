/** An event as the site tells of it. Lists leave out much of it: only the first members are always there. */
export interface AddonCalendarEvent {
  id: number;
  name: string;
  /** HTML. */
  description?: string;
  /** One of `AddonCalendarEventType`, or what an activity calls it. */
  eventtype: string;
  /** Times are in seconds. */
  timestart: number;
  timeduration: number;
  timemodified: number;
  categoryid?: number | null;
  groupid?: number | null;
  userid?: number | null;
  /** The activity that it belongs to. */
  instance?: number | null;
  modulename?: string | null;
  /** The series that it belongs to. */
  repeatid?: number | null;
  visible: number;

  // only in lists
  uuid?: string;
  courseid?: number | null;
  sequence?: number;
  subscriptionid?: number | null;

  // only outside of lists
  descriptionformat?: number;
  location?: string;
  /** How many events its series has. */
  eventcount?: number | null;
  timesort?: number;
  icon?: { iconurl?: string };
  category?: { id: number; nestedname: string } | null;
  course?: { id: number; fullname: string; viewurl: string } | null;
  subscription?: object | null;
  canedit?: boolean;
  candelete?: boolean;
  deleteurl?: string;
  editurl?: string;
  viewurl?: string;
  url?: string;
  isactionevent?: boolean;
  groupname?: string | null;
  purpose?: string;

  // only in the cells of days
  islastday?: boolean;
  popupname?: string;
  mindaytimestamp?: number;
  maxdaytimestamp?: number;
  draggable?: boolean;
  /** When the site has got it from here last, by its clock. Only the device knows. */
  timesaved?: number;
}

/** An event as the pages show it. */
export interface AddonCalendarEventToDisplay extends AddonCalendarEvent {
  eventIcon: string;
  /** Events of activities count as those of their course. */
  formattedType: string;
  format: 1;
  /** Whether it waits on the device, new or changed. */
  offline: boolean;
  /** Only events of activities have this and the next member. */
  moduleIcon?: string;
  iconTitle?: string;
  contextLevel: 'user' | 'course' | 'coursecat';
  contextInstanceId: number;
  /** Whether its deletion waits on the device. */
  deleted?: boolean;
  ispast?: boolean;
  /** HTML. */
  formattedtime?: string;
  duration?: number;
}

export interface AddonCalendarDay {
  mday: number;
  year?: number;
  istoday?: boolean;
  isweekend?: boolean;
  ispast?: boolean;
  events: AddonCalendarEvent[];
}

export interface AddonCalendarWeek<Day extends AddonCalendarDay = AddonCalendarDay> {
  /** As many entries as there are empty cells. */
  prepadding: number[];
  postpadding: number[];
  days: Day[];
}

export interface AddonCalendarMonth {
  weeks: AddonCalendarWeek[];
  /** The first one tells the weekday with which weeks begin, from 0 for Sunday. */
  daynames: { dayno: number }[];
}

/** Which events are shown. */
export interface AddonCalendarFilter {
  /** Whether something is left out. */
  filtered: boolean;
  courseId?: number;
  /** Id of the course's category. */
  categoryId?: number;
  site: boolean;
  category: boolean;
  course: boolean;
  group: boolean;
  user: boolean;
}

/** What the form sends. */
export interface AddonCalendarFormData {
  name: string;
  eventtype: string;
  timestart: number;
  description: { text: string; format: 1; itemid: 0 };
  location: string;
  duration: number;
  courseid?: number;
  groupcourseid?: number;
  groupid?: number;
  categoryid?: number;
  timedurationuntil?: number;
  timedurationminutes?: number | string;
  repeat: boolean;
  repeats?: number;
  repeatid?: number;
  /** Whether the whole series changes. */
  repeateditall?: number | boolean;
}

/** A reminder that an event gets when it is saved. */
export interface AddonCalendarNewReminder {
  /** How long before the event, in seconds. Default: as the site does. */
  time?: number;
}

/** An event whose pages are to be read again. */
export interface AddonCalendarChangedEvent {
  id: number;
  repeatid?: number | null;
  timestart: number;
  timeduration?: number;
  /** How many events of its series have changed. */
  repeated: number;
  /** Whether they are deleted. */
  deleted?: boolean;
}

export interface AddonCalendarSyncResult {
  warnings: string[];
  events: AddonCalendarEvent[];
  /** The ids that the site has given to new events, by those that they had on the device. */
  offlineIdMap: Record<number, number>;
  deleted: number[];
  toinvalidate: AddonCalendarChangedEvent[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

export interface AddonCalendarSyncedData extends AddonCalendarSyncResult {
  /** The page that has asked for it. */
  source?: 'index' | 'day' | 'event';
  /** The day that it has shown, in milliseconds. */
  day?: number;
}

/** Something that the site asks the user to do, with a date. */
export interface AddonBlockTimelineActionEvent {
  id: number;
  name: string;
  /** Name of the activity alone, without what has to be done there. */
  activityname?: string;
  /** What there is to do, in words. */
  activitystr?: string;
  /** Such as "due" or "open". */
  eventtype: string;
  /** In seconds. */
  timesort: number;
  modulename?: string;
  /** Id of the activity. */
  instance?: number;
  purpose?: string;
  url: string;
  icon: { component: string; iconurl: string };
  course?: { id: number; fullnamedisplay: string };
  action?: { name: string; url: string; itemcount: number; actionable: boolean; showitemcount: boolean };
}

/** Some of the events. */
export interface AddonBlockTimelineEventPage {
  events: AddonBlockTimelineActionEvent[];
  /** Id of the event after which there are more; absent when there are none. */
  canLoadMore?: number;
}

/** The first events of courses, by course id. */
export type AddonBlockTimelineCoursePages = Record<number, AddonBlockTimelineEventPage | undefined>;

/** An event as the block shows it. */
export interface AddonBlockTimelineEvent extends AddonBlockTimelineActionEvent {
  modulename: string;
  overdue: boolean;
  iconUrl: string;
}

export interface AddonBlockTimelineDayEvents {
  /** When the day begins, in seconds. */
  dayTimestamp: number;
  events: AddonBlockTimelineEvent[];
}

/** Days counted from today. `to` is the first day after the range. */
export interface AddonBlockTimelineDateRange {
  from: number;
  to?: number;
}

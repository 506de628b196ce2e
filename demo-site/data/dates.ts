import type { SiteModule } from './courses';

const DEADLINES = ['Due', 'Closes', 'Submissions close'];
const MORNING = 8;

/**
 * The time of an activity's date, in seconds. Activities begin in the morning and end at midnight.
 *
 * @param label Name of the date, such as "Opens" or "Due".
 * @param days Days from today. A fraction of a day is the time after the morning.
 */
export function dateOf(label: string, days: number): number {
  const date = new Date();
  const whole = Math.floor(days);
  const hours = MORNING + Math.round((days - whole) * 24);
  date.setDate(date.getDate() + whole);
  if (days === whole && DEADLINES.includes(label)) date.setHours(23, 59, 0, 0);
  else date.setHours(hours, 0, 0, 0);
  return date.getTime() / 1000;
}

/** The time of the first of these dates that an activity has, in seconds; 0 when it has none of them. */
export function timeOf({ dates = {} }: Pick<SiteModule, 'dates'>, ...labels: string[]): number {
  const label = labels.find((candidate) => candidate in dates);
  return label ? dateOf(label, dates[label]) : 0;
}

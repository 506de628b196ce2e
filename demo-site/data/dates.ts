const DEADLINES = ['Due', 'Closes', 'Submissions close'];
const MORNING = 8;

/**
 * When something of an activity happens, in seconds: things begin in the morning, and one has until midnight.
 *
 * @param label What the site calls the date.
 * @param days From today. Those with a fraction name an hour after the morning.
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

/**
 * Dates without a time or time zone, such as "2024-05-09". The site stores them as the time when the day begins in UTC,
 * in seconds. With these functions, users in all time zones see the same date.
 */
const DAY_LENGTH = 10;

export const dayOfText = (text: unknown): string => (typeof text === 'string' ? text.slice(0, DAY_LENGTH) : '');

export const dayOfContent = (content?: string | null): string =>
  Number(content) ? dayOfText(new Date(Number(content) * 1000).toISOString()) : '';

export const contentOfDay = (day: string): string => String(Math.floor(Date.parse(`${day}T00:00:00Z`) / 1000));

/** The date in the user's time zone at a given time in milliseconds. */
export function localDay(moment: number): string {
  return dayOfText(new Date(moment - new Date(moment).getTimezoneOffset() * 60_000).toISOString());
}

/** Noon on that date in the user's time zone, in milliseconds. */
export const noonOf = (day: string): number => new Date(`${day}T12:00:00`).getTime();

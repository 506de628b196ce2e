/**
 * Days without a time or a zone, as "2024-05-09". The site keeps the midnight at which a day begins in UTC, in seconds: whatever the
 * zone of a device, the entry is about the same day.
 */
const DAY_LENGTH = 10;

export const dayOfText = (text: unknown): string => typeof text === 'string' ? text.slice(0, DAY_LENGTH) : '';

export const dayOfContent = (content?: string | null): string => Number(content) ? dayOfText(new Date(Number(content) * 1000).toISOString()) : '';

export const contentOfDay = (day: string): string => String(Math.floor(Date.parse(`${day}T00:00:00Z`) / 1000));

/** What day it is for the user at a moment in milliseconds. */
export function localDay(moment: number): string {
  return dayOfText(new Date(moment - new Date(moment).getTimezoneOffset() * 60_000).toISOString());
}

/** The middle of that day for the user, in milliseconds. */
export const noonOf = (day: string): number => new Date(`${day}T12:00:00`).getTime();

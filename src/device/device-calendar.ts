import { InjectionToken } from '@angular/core';
import { saveFile } from './files/save-file';

/** An event for the device's calendar. Times are in milliseconds. */
export interface DeviceCalendarEvent {
  title: string;
  location: string;
  notes: string;
  start: number;
  end: number;
}

export interface DeviceCalendar {
  has(event: DeviceCalendarEvent): Promise<boolean>;
  /** Adds events. The device may ask the user for the right calendar. */
  add(events: DeviceCalendarEvent[]): Promise<void>;
}

const STORAGE_KEY = 'deviceCalendarEvents';
const LINE_LENGTH = 60;

/**
 * Saves events as a file that calendars can open. A web page can't read the device's calendar, so this remembers which
 * events it has saved.
 */
function webDeviceCalendar(): DeviceCalendar {
  const handedOver = (): string[] => JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]') as string[];
  return {
    has: async (event) => handedOver().includes(idOf(event)),
    add: async (events) => {
      if (!events.length) return;
      saveFile(
        new Blob([toCalendarFile(events)], { type: 'text/calendar' }),
        `${events.length === 1 ? fileNameOf(events[0]) : 'events'}.ics`,
      );
      localStorage.setItem(STORAGE_KEY, JSON.stringify([...new Set([...handedOver(), ...events.map(idOf)])]));
    },
  };
}

/** If an event with the same id is added again, calendars replace the old one. */
const idOf = ({ title, location, start, end }: DeviceCalendarEvent): string =>
  `${start}-${end}-${encodeURIComponent(title + location).slice(0, 100)}`;

const fileNameOf = ({ title }: DeviceCalendarEvent): string => title.replace(/[^\p{L}\p{N} -]/gu, '').trim() || 'event';

function toCalendarFile(events: DeviceCalendarEvent[]): string {
  const time = (date: number): string => new Date(date).toISOString().replace(/[-:]|\.\d+/g, '');
  const now = time(Date.now());
  const text = (value: string): string => value.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Kestro//Mobile app//EN',
    ...events.flatMap((event) => [
      'BEGIN:VEVENT',
      `UID:${idOf(event)}`,
      `DTSTAMP:${now}`,
      `DTSTART:${time(event.start)}`,
      `DTEND:${time(event.end)}`,
      `SUMMARY:${text(event.title)}`,
      `LOCATION:${text(event.location)}`,
      `DESCRIPTION:${text(event.notes)}`,
      'END:VEVENT',
    ]),
    'END:VCALENDAR',
  ]
    .map(fold)
    .join('\r\n');
}

/** Breaks long lines as calendar files need it: the next line begins with a blank. Never breaks within a character. */
const fold = (line: string): string => (line.match(new RegExp(`.{1,${LINE_LENGTH}}`, 'gu')) ?? []).join('\r\n ');

export const DEVICE_CALENDAR = new InjectionToken<DeviceCalendar>('Device calendar', {
  providedIn: 'root',
  factory: webDeviceCalendar,
});

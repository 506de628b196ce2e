import { InjectionToken } from '@angular/core';
import { saveFile } from './files/save-file';

/** An event for the calendar that the user keeps on the device. Times are in milliseconds. */
export interface DeviceCalendarEvent {
  title: string;
  location: string;
  notes: string;
  start: number;
  end: number;
}

/** The calendar that the user keeps on the device. */
export interface DeviceCalendar {
  /** Whether it has got the event. */
  has(event: DeviceCalendarEvent): Promise<boolean>;
  /** Adds events. The device may ask the user where they belong. */
  add(events: DeviceCalendarEvent[]): Promise<void>;
}

const STORAGE_KEY = 'deviceCalendarEvents';
const LINE_LENGTH = 60;

/** Hands events over as a file for calendars. A page can't look into the device's calendar: it remembers what it has handed over. */
export function webDeviceCalendar(): DeviceCalendar {
  const handedOver = (): string[] => JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]') as string[];
  return {
    has: async (event) => handedOver().includes(idOf(event)),
    add: async (events) => {
      if (!events.length) return;
      saveFile(new Blob([toCalendarFile(events)], { type: 'text/calendar' }), `${events.length === 1 ? fileNameOf(events[0]) : 'events'}.ics`);
      localStorage.setItem(STORAGE_KEY, JSON.stringify([...new Set([...handedOver(), ...events.map(idOf)])]));
    },
  };
}

/** Calendars replace an event that comes again under the same id. */
const idOf = ({ title, location, start, end }: DeviceCalendarEvent): string => `${start}-${end}-${encodeURIComponent(title + location).slice(0, 100)}`;

const fileNameOf = ({ title }: DeviceCalendarEvent): string => title.replace(/[^\p{L}\p{N} -]/gu, '').trim() || 'event';

function toCalendarFile(events: DeviceCalendarEvent[]): string {
  const time = (date: number): string => new Date(date).toISOString().replace(/[-:]|\.\d+/g, '');
  const now = time(Date.now());
  const text = (value: string): string => value.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', 'PRODID:-//Kestro//Mobile app//EN', ...events.flatMap((event) => [
    'BEGIN:VEVENT', `UID:${idOf(event)}`, `DTSTAMP:${now}`, `DTSTART:${time(event.start)}`, `DTEND:${time(event.end)}`,
    `SUMMARY:${text(event.title)}`, `LOCATION:${text(event.location)}`, `DESCRIPTION:${text(event.notes)}`, 'END:VEVENT',
  ]), 'END:VCALENDAR'].map(fold).join('\r\n');
}

/** Long lines go on after a blank. Cuts between characters, not within. */
const fold = (line: string): string => (line.match(new RegExp(`.{1,${LINE_LENGTH}}`, 'gu')) ?? []).join('\r\n ');

export const DEVICE_CALENDAR = new InjectionToken<DeviceCalendar>('Device calendar', { providedIn: 'root', factory: webDeviceCalendar });

import { enterActivity } from '../../activities';
import type { CallContext } from '../../function';
import type { SiteCourse, SiteModule } from '../courses';

/** A room that users can leave when they have found a code. */
export interface EscapeRoom {
  code: string;
  clues: { title: string; text: string }[];
}

/** Used for all rooms that are not listed below. */
const TOLL_HOUSE: EscapeRoom = {
  code: '1849',
  clues: [
    { title: 'A coin on the sill', text: 'Its year is scratched away, but for an <b>18</b>.' },
    { title: 'The clock', text: 'It stopped at eleven minutes to five. In numbers: sixteen and <b>49</b>.' },
    { title: 'A note in the drawer', text: 'First the coin, then the clock.' },
  ],
};

/** Names of the users who have found the code, by room. */
const openedRooms = (): Map<number, Set<string>> => new Map();

export function roomOf(
  cmid: number,
  context: CallContext,
): { course: SiteCourse; module: SiteModule; room: EscapeRoom } {
  const { module } = context.site.module(cmid);
  return {
    ...enterActivity('escaperoom', module.instance, context),
    room: (module.record?.['room'] as EscapeRoom | undefined) ?? TOLL_HOUSE,
  };
}

/** Names of the users who have found the code, the first one first. */
export function escapersOf(cmid: number, { site }: CallContext): string[] {
  return [...(site.state(openedRooms).get(cmid) ?? [])];
}

/** Texts that users have written on the walls, by room. */
export const walls = (): Map<number, string[]> => new Map();

export function writeOnWall(cmid: number, text: string, context: CallContext): void {
  roomOf(cmid, context);
  const { site, user } = context;
  const wall = site.state(walls);
  wall.set(cmid, [...(wall.get(cmid) ?? []), `${user.firstname}: ${text}`]);
}

/** Answers whether the code is right. */
export function tryCode(cmid: number, code: string, context: CallContext): boolean {
  const { room } = roomOf(cmid, context);
  const { site, user } = context;
  if (code.trim() !== room.code) return false;
  const opened = site.state(openedRooms);
  opened.set(cmid, (opened.get(cmid) ?? new Set()).add(user.username));
  return true;
}

/** All rooms that the user can open. */
export function roomsFor({ site, user }: CallContext): { course: SiteCourse; module: SiteModule }[] {
  return site.courses
    .filter(({ students, teachers }) => students.includes(user.username) || teachers.includes(user.username))
    .flatMap((course) =>
      course.sections
        .flatMap(({ modules }) => modules)
        .filter(({ modname }) => modname === 'escaperoom')
        .map((module) => ({ course, module })),
    );
}

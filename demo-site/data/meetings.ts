import type { DemoSite } from '../site';
import type { SiteModule } from './courses';

/** A running meeting. */
export interface SiteMeeting {
  /** In seconds. */
  startedat: number;
  participantcount: number;
  moderatorcount: number;
}

/** Settings of an activity for its room, and the meeting that is running from the start, if any. */
interface RoomSettings extends Partial<SiteMeeting> {
  userlimit?: number;
  /** Features of the activity. Default: all of them. */
  features?: string[];
}

/** Running meetings by room. If a meeting has ended, the value is `undefined`. */
const meetings = (): Map<string, SiteMeeting | undefined> => new Map();

const now = (): number => Math.floor(Date.now() / 1000);

export const settingsOf = ({ record = {} }: SiteModule): RoomSettings => record;

/** @param groupId Each group has its own room. */
export function findMeeting(site: DemoSite, module: SiteModule, groupId: number): SiteMeeting | undefined {
  const all = site.state(meetings);
  const key = `${module.id}:${groupId}`;
  const { startedat, participantcount = 0, moderatorcount = 0 } = settingsOf(module);
  if (!all.has(key))
    all.set(key, startedat ? { startedat: now() + startedat, participantcount, moderatorcount } : undefined);
  return all.get(key);
}

export function joinMeeting(site: DemoSite, module: SiteModule, groupId: number, isModerator: boolean): void {
  const { participantcount, moderatorcount, startedat } = findMeeting(site, module, groupId) ?? {
    participantcount: 0,
    moderatorcount: 0,
    startedat: now(),
  };
  site.state(meetings).set(`${module.id}:${groupId}`, {
    startedat,
    participantcount: participantcount + (isModerator ? 0 : 1),
    moderatorcount: moderatorcount + (isModerator ? 1 : 0),
  });
}

export function endMeeting(site: DemoSite, module: SiteModule, groupId: number): void {
  site.state(meetings).set(`${module.id}:${groupId}`, undefined);
}

import type { DemoSite } from '../site';
import type { SiteCourse, SiteModule } from './courses';
import type { SiteUser } from './users';

export interface SiteCompletion {
  /** 0 if the activity is not completed, 1 if it is. */
  state: number;
  /** Time in seconds. 0 if the activity was never completed. */
  time: number;
}

/** How much of a course users have completed from the start, by course id. */
const PROGRESS: Record<string, Record<number, number> | undefined> = {
  student: { 2: 0.4, 3: 0.35 },
  mei: { 2: 0.9, 4: 0.5 },
  samuel: { 2: 0.1 },
  busy: { 6: 0.2, 1001: 1, 1002: 1 },
};

const DAY = 86400;

/** What users have completed since then, by user and course module. */
const changes = (): Map<string, SiteCompletion> => new Map();

const keyOf = (user: SiteUser, module: SiteModule): string => `${user.id}:${module.id}`;

export const trackedModules = ({ sections }: SiteCourse): SiteModule[] =>
  sections.flatMap(({ modules }) => modules).filter(({ completion, isHidden }) => completion && !isHidden);

/** The completion of all activities of a course, by course module id. Activities without completion are left out. */
export function completionOf(site: DemoSite, user: SiteUser, course: SiteCourse): Map<number, SiteCompletion> {
  const tracked = trackedModules(course);
  const done = Math.floor(tracked.length * (PROGRESS[user.username]?.[course.id] ?? 0));
  const now = Math.floor(Date.now() / 1000);
  return new Map(
    tracked.map((module, index) => [
      module.id,
      site.state(changes).get(keyOf(user, module)) ??
        (index < done ? { state: 1, time: now - (done - index) * DAY } : { state: 0, time: 0 }),
    ]),
  );
}

export function setCompletion(site: DemoSite, user: SiteUser, module: SiteModule, isDone: boolean): void {
  site.state(changes).set(keyOf(user, module), { state: isDone ? 1 : 0, time: Math.floor(site.now() / 1000) });
}

/** How many per cent of a course a user has completed. Null if the course has no activities with completion. */
export function progressOf(site: DemoSite, user: SiteUser, course: SiteCourse): number | null {
  const all = [...completionOf(site, user, course).values()];
  return all.length ? (100 * all.filter(({ state }) => state).length) / all.length : null;
}

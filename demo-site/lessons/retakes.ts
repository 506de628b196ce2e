import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import type { SiteLesson } from './lessons';
import { addOldRetakes } from './old-retakes';

/** An answer that counts. */
export interface SiteLessonAttempt {
  pageid: number;
  answerid: number;
  correct: boolean;
  useranswer: string;
  timeseen: number;
}

/** A way through a lesson. Times are in seconds. */
export interface SiteRetake {
  lesson: SiteLesson;
  user: SiteUser;
  /** 0 for the first one. */
  number: number;
  started: number;
  /** 0 while it goes on. */
  finished: number;
  /** Content pages. */
  views: { pageid: number; timeseen: number }[];
  attempts: SiteLessonAttempt[];
  /** Where it goes on; 0 at the beginning. */
  page: number;
}

const retakes = (): { all: SiteRetake[]; hasBegun: boolean } => ({ all: [], hasBegun: false });

/** All retakes of a lesson. Some are as old as the site. */
export function retakesOf(site: DemoSite, lesson: SiteLesson): SiteRetake[] {
  const state = site.state(retakes);
  if (!state.hasBegun) {
    state.hasBegun = true;
    addOldRetakes(site);
  }
  return state.all.filter((retake) => retake.lesson === lesson);
}

export const secondsOf = (site: DemoSite): number => Math.floor(site.now() / 1000);

export const finishedRetakes = (site: DemoSite, lesson: SiteLesson, user: SiteUser): SiteRetake[] =>
  retakesOf(site, lesson).filter((retake) => retake.user.id === user.id && retake.finished);

export const currentRetake = (site: DemoSite, lesson: SiteLesson, user: SiteUser): SiteRetake | undefined =>
  retakesOf(site, lesson).find((retake) => retake.user.id === user.id && !retake.finished);

/** The retake that goes on, or a new one. */
export function launchRetake(site: DemoSite, lesson: SiteLesson, user: SiteUser): SiteRetake {
  const current = currentRetake(site, lesson, user);
  if (current) return current;
  const retake: SiteRetake = {
    lesson, user, number: finishedRetakes(site, lesson, user).length, started: secondsOf(site), finished: 0, views: [], attempts: [], page: 0,
  };
  site.state(retakes).all.push(retake);
  return retake;
}

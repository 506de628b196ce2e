import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import type { SiteLesson } from './lessons';
import { addOldRetakes } from './old-retakes';

/** A stored answer. */
export interface SiteLessonAttempt {
  pageid: number;
  answerid: number;
  correct: boolean;
  useranswer: string;
  timeseen: number;
}

/** One run through a lesson. Times are in seconds. */
export interface SiteRetake {
  lesson: SiteLesson;
  user: SiteUser;
  /** 0 for the first retake. */
  number: number;
  started: number;
  /** 0 if the retake is not finished. */
  finished: number;
  /** The content pages that the user has seen. */
  views: { pageid: number; timeseen: number }[];
  attempts: SiteLessonAttempt[];
  /** Id of the page where the user continues. 0 at the beginning. */
  page: number;
}

const retakes = (): { all: SiteRetake[]; hasBegun: boolean } => ({ all: [], hasBegun: false });

/** All retakes of a lesson. Some exist from the start. */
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

/** The unfinished retake of a user, or a new one. */
export function launchRetake(site: DemoSite, lesson: SiteLesson, user: SiteUser): SiteRetake {
  const current = currentRetake(site, lesson, user);
  if (current) return current;
  const retake: SiteRetake = {
    lesson,
    user,
    number: finishedRetakes(site, lesson, user).length,
    started: secondsOf(site),
    finished: 0,
    views: [],
    attempts: [],
    page: 0,
  };
  site.state(retakes).all.push(retake);
  return retake;
}

/*
 * Asks the site for action events by time, for several courses at once or for a single course, and
 * turns each answer into pages: the events, and the id after which the next page begins. The
 * observable methods do the work; their promise counterparts take the first value. Each request
 * reaches 14 days back from today's midnight. The cache keys are built from a common root and from
 * each other, so that clearing by prefix reaches all pages below it.
 */
import { Injectable } from '@angular/core';
import moment from 'moment';
import { map, type Observable, of } from 'rxjs';
import { invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreSites, type CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreRxUtils } from '@/core/singletons/streams';
import type {
  AddonBlockTimelineActionEvent,
  AddonBlockTimelineCoursePages,
  AddonBlockTimelineEventPage,
} from '../types';

interface EventsAnswer {
  events: AddonBlockTimelineActionEvent[];
  lastid: number;
}

/**
 * Each cache key here begins with this text, which is how `expireActionEvents` reaches all of them
 * at once.
 */
const ROOT_CACHE_KEY = 'myoverview:';
/** How many past days are read, so that people also see what was due lately. */
const PAST_DAYS = 14;
/**
 * Also the measure of a full page: `toPage` assumes that more events follow when an answer has at
 * least this many.
 */
const EVENTS_LIMIT = 20;
const EVENTS_LIMIT_PER_COURSE = 10;

/** Reads what the site asks the user to do. */
@Injectable({ providedIn: 'root' })
export class AddonBlockTimelineProvider {
  static readonly EVENTS_LIMIT = EVENTS_LIMIT;
  static readonly EVENTS_LIMIT_PER_COURSE = EVENTS_LIMIT_PER_COURSE;

  /** @param afterEventId Id of the event after which the page begins. */
  getActionEventsByTimesortObservable(
    afterEventId?: number,
    searchValue = '',
    { siteId, readingStrategy }: CoreCourseReadOptions = {},
  ): Observable<AddonBlockTimelineEventPage> {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const timesortfrom = this.getDayStart(-PAST_DAYS);
      return site
        .readObservable<EventsAnswer>(
          'core_calendar_get_action_events_by_timesort',
          {
            timesortfrom,
            limitnum: EVENTS_LIMIT,
            limittononsuspendedevents: true,
            ...getOptionalParams(afterEventId, searchValue),
          },
          {
            ...getPreSets(
              this.getActionEventsByTimesortCacheKey(afterEventId, EVENTS_LIMIT),
              searchValue,
              readingStrategy,
            ),
            // The dates in the request change every day, so the stored answer is found by its key and not by the
            // request.
            getCacheUsingCacheKey: true,
            uniqueCacheKey: true,
          },
        )
        .pipe(map((answer) => toPage(answer, EVENTS_LIMIT, timesortfrom)));
    });
  }

  /**
   * Settles with the first value. If the observable emits newer events afterwards, the caller does
   * not get them.
   */
  getActionEventsByTimesort(
    afterEventId?: number,
    searchValue?: string,
    siteId?: string,
  ): Promise<AddonBlockTimelineEventPage> {
    return CoreRxUtils.promiseOfFirstValue(
      this.getActionEventsByTimesortObservable(afterEventId, searchValue, { siteId }),
    );
  }

  /** The first events of several courses, by course id. */
  getActionEventsByCoursesObservable(
    courseIds: number[],
    searchValue = '',
    { siteId, readingStrategy }: CoreCourseReadOptions = {},
  ): Observable<AddonBlockTimelineCoursePages> {
    // Without courses there is nothing to ask for, so an empty result is given and no request is
    // made.
    if (!courseIds.length) return of({});

    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const timesortfrom = this.getDayStart(-PAST_DAYS);
      // Only first pages are read here, hence no event id. The later pages of a course come from
      // `getActionEventsByCourseObservable`, which takes the `canLoadMore` of the page before.
      return site
        .readObservable<{ groupedbycourse: (EventsAnswer & { courseid: number })[] }>(
          'core_calendar_get_action_events_by_courses',
          {
            timesortfrom,
            courseids: courseIds,
            limitnum: EVENTS_LIMIT_PER_COURSE,
            ...getOptionalParams(undefined, searchValue),
          },
          {
            ...getPreSets(this.getActionEventsByCoursesCacheKey(), searchValue, readingStrategy),
            // offline, an answer from an earlier day has to do, although its request had other dates
            getEmergencyCacheUsingCacheKey: true,
            uniqueCacheKey: true,
          },
        )
        .pipe(
          map(({ groupedbycourse }) =>
            Object.fromEntries(
              groupedbycourse.map((answer) => [answer.courseid, toPage(answer, EVENTS_LIMIT_PER_COURSE, timesortfrom)]),
            ),
          ),
        );
    });
  }

  getActionEventsByCourses(
    courseIds: number[],
    searchValue?: string,
    siteId?: string,
  ): Promise<AddonBlockTimelineCoursePages> {
    return CoreRxUtils.promiseOfFirstValue(this.getActionEventsByCoursesObservable(courseIds, searchValue, { siteId }));
  }

  /** @param afterEventId Id of the event after which the page begins. */
  getActionEventsByCourseObservable(
    courseId: number,
    afterEventId?: number,
    searchValue = '',
    { siteId, readingStrategy }: CoreCourseReadOptions = {},
  ): Observable<AddonBlockTimelineEventPage> {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const timesortfrom = this.getDayStart(-PAST_DAYS);
      // The key names the course but not the page. That is why this request, unlike the other two,
      // does not ask for answers to be found by key: one page could be taken for another.
      return site
        .readObservable<EventsAnswer>(
          'core_calendar_get_action_events_by_course',
          {
            timesortfrom,
            courseid: courseId,
            limitnum: EVENTS_LIMIT_PER_COURSE,
            ...getOptionalParams(afterEventId, searchValue),
          },
          getPreSets(this.getActionEventsByCourseCacheKey(courseId), searchValue, readingStrategy),
        )
        .pipe(map((answer) => toPage(answer, EVENTS_LIMIT_PER_COURSE, timesortfrom)));
    });
  }

  getActionEventsByCourse(
    courseId: number,
    afterEventId?: number,
    searchValue?: string,
    siteId?: string,
  ): Promise<AddonBlockTimelineEventPage> {
    return CoreRxUtils.promiseOfFirstValue(
      this.getActionEventsByCourseObservable(courseId, afterEventId, searchValue, { siteId }),
    );
  }

  /**
   * The prefix covers each page, whatever event it begins after.
   */
  async invalidateActionEventsByTimesort(siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getActionEventsByTimesortPrefixCacheKey(), siteId);
  }

  /**
   * This key is also the beginning of the keys for single courses: `myoverview:bycourse` is a
   * prefix of `myoverview:bycourse:7`. Both kinds are therefore invalidated together.
   */
  async invalidateActionEventsByCourses(siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getActionEventsByCoursesCacheKey(), siteId);
  }

  /** To be called when the user may have done something that the stored answers ask for. */
  async expireActionEvents(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.expireWsCacheForKeyStartingWith(ROOT_CACHE_KEY);
  }

  /** When a day begins, in seconds. */
  getDayStart(daysFromToday = 0): number {
    // Adds calendar days, not steps of 24 hours, so the result stays at midnight when the clocks
    // change in between. On 20 May, -14 gives the beginning of 6 May and 1 that of 21 May.
    return moment().startOf('day').add(daysFromToday, 'days').unix();
  }

  getActionEventsByTimesortPrefixCacheKey(): string {
    return `${ROOT_CACHE_KEY}bytimesort:`;
  }

  /**
   * The first page has no event id and is stored under 0: with a limit of 20 its key is
   * `myoverview:bytimesort:0:20`.
   */
  getActionEventsByTimesortCacheKey(afterEventId = 0, limit = 0): string {
    return `${this.getActionEventsByTimesortPrefixCacheKey()}${afterEventId}:${limit}`;
  }

  getActionEventsByCoursesCacheKey(): string {
    return `${ROOT_CACHE_KEY}bycourse`;
  }

  getActionEventsByCourseCacheKey(courseId: number): string {
    return `${this.getActionEventsByCoursesCacheKey()}:${courseId}`;
  }
}

export const AddonBlockTimeline = makeSingletonProxy(AddonBlockTimelineProvider);

function getOptionalParams(aftereventid?: number, searchvalue?: string): Record<string, number | string> {
  // Spreading a missing value or 0 adds no property, so the first page is requested without any
  // `aftereventid`.
  return { ...(aftereventid && { aftereventid }), ...(searchvalue && { searchvalue }) };
}

/** Answers to searches are not stored: hardly anybody repeats a search, and it has to find new events. */
function getPreSets(
  cacheKey: string,
  searchValue: string,
  readingStrategy?: CoreSitesReadingStrategy,
): CoreSiteWSPreSets {
  // A search disregards the reading strategy, which might otherwise permit a stored answer.
  if (searchValue) return { cacheKey: `${cacheKey}:${searchValue}`, getFromCache: false };
  return { cacheKey, ...CoreSites.getReadingStrategyPreSets(readingStrategy) };
}

/**
 * Whether more follows is judged by what the site sent, before older events are removed: of 20
 * events with a limit of 20, three may lie before `from`, and the page has 17 events and still a
 * successor. The filter matters for answers stored on an earlier day, whose first events may by
 * now be too old. If the very last page happens to be full, one more page is announced, and it
 * turns out empty.
 */
function toPage({ events, lastid }: EventsAnswer, limit: number, from: number): AddonBlockTimelineEventPage {
  return {
    events: events.filter(({ timesort }) => timesort >= from),
    canLoadMore: events.length >= limit ? lastid : undefined,
  };
}

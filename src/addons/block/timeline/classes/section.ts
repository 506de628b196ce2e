import { BehaviorSubject, type Observable } from 'rxjs';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreRxUtils } from '@/core/singletons/streams';
import { AddonBlockTimeline } from '../services/timeline';
import type {
  AddonBlockTimelineActionEvent,
  AddonBlockTimelineDateRange,
  AddonBlockTimelineDayEvents,
  AddonBlockTimelineEvent,
  AddonBlockTimelineEventPage,
} from '../types';

export interface AddonBlockTimelineSectionData {
  events: AddonBlockTimelineDayEvents[];
  /** Id of the event after which the next page begins; absent when there is no next page. */
  lastEventId?: number;
  canLoadMore: boolean;
  loadingMore: boolean;
}

/** Types of events that say when something opens. They are only shown before the day on which it opens. */
const OPENING_EVENTS = ['open', 'opensubmission'];

/** One list of the timeline: the events of all courses, or those of one. */
export class AddonBlockTimelineSection {
  private readonly subject: BehaviorSubject<AddonBlockTimelineSectionData>;
  /** What the list shows, now and after each change. */
  readonly data$: Observable<AddonBlockTimelineSectionData>;

  /**
   * @param search Null where the site offers no search.
   * @param overdue Whether to keep only events that are overdue.
   * @param course For which course the list is.
   * @param courseEvents The first events of that course, for the first load.
   * @param canLoadMore Id of the event after which there are more.
   */
  constructor(
    readonly search: string | null,
    readonly overdue: boolean,
    readonly dateRange: AddonBlockTimelineDateRange,
    readonly course?: CoreCoursesEnrolledCourse,
    private courseEvents?: AddonBlockTimelineActionEvent[],
    canLoadMore?: number,
  ) {
    this.subject = new BehaviorSubject<AddonBlockTimelineSectionData>({
      events: [],
      lastEventId: canLoadMore,
      canLoadMore: canLoadMore !== undefined,
      loadingMore: false,
    });
    this.data$ = this.subject.asObservable();
  }

  /** The number of days for which there is something to show. */
  get days(): number {
    return this.subject.value.events.length;
  }

  /**
   * Loads what a new list begins with.
   *
   * @param days How many days the list had whose place this one takes. The user may have loaded more of it, and should
   * find as many again.
   */
  async begin(watcher: CoreLoadWatcher, days = 0): Promise<void> {
    do await this.loadMore(watcher);
    while (this.subject.value.canLoadMore && this.days < days);
  }

  /**
   * Adds the next page with something to show. A whole page may lie outside the wanted dates, and then the one after it
   * is loaded.
   */
  async loadMore(watcher?: CoreLoadWatcher): Promise<void> {
    const { events, lastEventId } = this.subject.value;
    this.publish({ loadingMore: true });
    try {
      let page = this.takeFirstPage() ?? (await this.readPage(lastEventId, watcher));
      let days = this.reduceEvents(page.events);
      while (!days.length && page.canLoadMore !== undefined && !this.reachesEnd(page)) {
        page = await this.readPage(page.canLoadMore, watcher);
        days = this.reduceEvents(page.events);
      }
      const next = days.length ? page.canLoadMore : undefined;
      this.publish({ events: [...events, ...days], lastEventId: next, canLoadMore: next !== undefined });
    } finally {
      this.publish({ loadingMore: false });
    }
  }

  /** Puts the events that belong here into days. */
  private reduceEvents(events: AddonBlockTimelineActionEvent[]): AddonBlockTimelineDayEvents[] {
    const days = new Map<number, AddonBlockTimelineEvent[]>();
    for (const event of events.filter((candidate) => this.filterEvent(candidate)).map(mapToTimelineEvent)) {
      const day = CoreTimeUtils.getMidnightForTimestamp(event.timesort);
      days.set(day, [...(days.get(day) ?? []), event]);
    }
    return [...days]
      .sort(([a], [b]) => a - b)
      .map(([dayTimestamp, dayEvents]) => ({ dayTimestamp, events: dayEvents }));
  }

  private filterEvent({ timesort, eventtype }: AddonBlockTimelineActionEvent): boolean {
    if (timesort < AddonBlockTimeline.getDayStart(this.dateRange.from) || timesort >= this.getEnd()) return false;
    if (OPENING_EVENTS.includes(eventtype)) return timesort >= AddonBlockTimeline.getDayStart(1);
    return !this.overdue || timesort < CoreSiteClock.timestamp();
  }

  private getEnd(): number {
    return this.dateRange.to === undefined ? Infinity : AddonBlockTimeline.getDayStart(this.dateRange.to);
  }

  /** Whether all events after this page are too late for the wanted dates. */
  private reachesEnd({ events }: AddonBlockTimelineEventPage): boolean {
    return (events.at(-1)?.timesort ?? 0) >= this.getEnd();
  }

  private takeFirstPage(): AddonBlockTimelineEventPage | undefined {
    const events = this.courseEvents;
    this.courseEvents = undefined;
    return events && { events, canLoadMore: this.subject.value.lastEventId };
  }

  private readPage(afterEventId?: number, watcher?: CoreLoadWatcher): Promise<AddonBlockTimelineEventPage> {
    const search = this.search ?? '';
    const options = { readingStrategy: watcher?.getReadingStrategy() };
    const page = this.course
      ? AddonBlockTimeline.getActionEventsByCourseObservable(this.course.id, afterEventId, search, options)
      : AddonBlockTimeline.getActionEventsByTimesortObservable(afterEventId, search, options);
    return watcher ? watcher.watchRequest(page) : CoreRxUtils.promiseOfFirstValue(page);
  }

  private publish(changes: Partial<AddonBlockTimelineSectionData>): void {
    this.subject.next({ ...this.subject.value, ...changes });
  }
}

function mapToTimelineEvent(event: AddonBlockTimelineActionEvent): AddonBlockTimelineEvent {
  const { component, iconurl } = event.icon;
  return {
    ...event,
    modulename: event.modulename || component,
    overdue: event.timesort < CoreSiteClock.timestamp(),
    iconUrl: CoreCourse.getModuleIconSrc(component, iconurl),
  };
}

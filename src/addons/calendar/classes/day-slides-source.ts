import moment from 'moment';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import {
  type CoreSwipeSlidesDynamicItem,
  CoreSwipeSlidesDynamicItemsManagerSource,
} from '@/core/classes/items-management/swipe-slides-dynamic-items-manager-source';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { AddonCalendar } from '../services/calendar';
import { AddonCalendarHelper } from '../services/calendar-helper';
import type { AddonCalendarCategories } from '../services/helper/filter';
import type { AddonCalendarEvent, AddonCalendarEventToDisplay, AddonCalendarFilter } from '../types';
import { AddonCalendarEventsSource } from './events-source';
import { loadCategories } from './filter';
import { AddonCalendarOfflineChanges, hasOfflineChanges } from './offline-changes';

export interface AddonCalendarDayItem extends CoreSwipeSlidesDynamicItem {
  /** Its beginning. */
  moment: moment.Moment;
  /** As the site has them. */
  onlineEvents: AddonCalendarEventToDisplay[];
  /** The events as they will be once the site has got all changes of the user. */
  events: AddonCalendarEventToDisplay[];
  filteredEvents: AddonCalendarEventToDisplay[];
  hasOffline: boolean;
  isCurrentDay: boolean;
  isPastDay: boolean;
  /** Whether its events could not be loaded. */
  hasFailed?: boolean;
  /** Whether it shows the events of its month until its own have come. */
  isPreview?: boolean;
}

/** Key of a day. By it, the page of an event finds the other events of the same day. */
export const dayKeyOf = (date: moment.Moment): string => date.format('MMDDY');

/** The days of the calendar. */
export class AddonCalendarDaySlidesItemsManagerSource extends CoreSwipeSlidesDynamicItemsManagerSource<AddonCalendarDayItem> {
  courses: { id: number }[] = [];
  canCreate = false;
  timeFormat = 'core.strftimetime';
  private categories?: AddonCalendarCategories;
  private readonly changes = new AddonCalendarOfflineChanges();
  private readonly eventsSources = new Set<AddonCalendarEventsSource>();

  /** @param getFilter What the page shows at the moment. */
  constructor(
    private readonly getFilter: () => AddonCalendarFilter,
    initialDay: moment.Moment,
  ) {
    super({ moment: initialDay.startOf('day') });
  }

  override getItemId({ moment: date }: Partial<AddonCalendarDayItem>): string {
    return AddonCalendarHelper.getDayId(date!);
  }

  /** Reads what all days need. */
  async fetchData(courseId?: number): Promise<void> {
    await Promise.all([
      this.changes.load(),
      this.loadCanCreate(courseId),
      (async () => {
        this.courses = (await CoreCoursesHelper.getCoursesForPopover(courseId)).courses;
      })(),
      (async () => {
        this.categories ??= await loadCategories();
      })(),
      (async () => {
        this.timeFormat = await AddonCalendar.getCalendarTimeFormat();
      })(),
    ]);
  }

  async loadCanCreate(courseId?: number): Promise<void> {
    this.canCreate = await AddonCalendarHelper.canEditEvents(courseId);
  }

  filterAllDayEvents(filter = this.getFilter()): void {
    this.items?.forEach((day) => this.filterAndPublish(day, filter));
  }

  /** @param invalidateDay Whether to have the day itself asked for again. */
  override async invalidateContent(day?: AddonCalendarDayItem | null, invalidateDay = false): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      day &&
        invalidateDay &&
        AddonCalendar.invalidateDayEvents(day.moment.year(), day.moment.month() + 1, day.moment.date()),
      AddonCalendar.invalidateAllowedEventTypes(),
      CoreCourses.invalidateCategories(0, true),
      AddonCalendar.invalidateTimeFormat(),
    ]);
    this.categories = undefined;
    if (day) day.dirty = true;
  }

  /** Marks an event as deleted, or no longer so, on each day that shows it. */
  markAsDeleted(eventId: number, deleted: boolean): void {
    this.changes.setDeleted(eventId, deleted);
    for (const day of this.items ?? []) {
      const event = day.onlineEvents.find(({ id }) => id === eventId);
      if (!event) continue;
      event.deleted = deleted;
      day.hasOffline = hasOfflineChanges(day.onlineEvents, day.events);
    }
  }

  forgetRelatedSources(): void {
    this.eventsSources.forEach((source) => CoreRoutedItemsManagerSourcesTracker.removeReference(source, this));
    this.eventsSources.clear();
  }

  protected override getPreviousItem({ moment: date }: Partial<AddonCalendarDayItem>): Partial<AddonCalendarDayItem> {
    return { moment: date!.clone().subtract(1, 'day') };
  }

  protected override getNextItem({ moment: date }: Partial<AddonCalendarDayItem>): Partial<AddonCalendarDayItem> {
    return { moment: date!.clone().add(1, 'day') };
  }

  protected override async loadItemData(
    item: Partial<AddonCalendarDayItem>,
    preload = false,
  ): Promise<AddonCalendarDayItem> {
    const first = item.moment!;
    const today = moment();
    const day: AddonCalendarDayItem = {
      moment: first,
      onlineEvents: [],
      events: [],
      filteredEvents: [],
      hasOffline: false,
      isCurrentDay: first.isSame(today, 'day'),
      isPastDay: first.isBefore(today, 'day'),
    };
    const date = [first.year(), first.month() + 1, first.date()] as const;
    if (preload) {
      const known = await CoreUtils.ignoreErrors(AddonCalendar.getStoredDayEvents(...date));
      if (known) await this.fill(day, known.events);
      day.isPreview = !!known;
      return day;
    }

    // a slide that has told of a failure shows that it is loading again
    item.hasFailed = false;
    const { events } = await AddonCalendar.getDayEvents(...date).catch(async (error) => {
      // also with a connection: devices often count as online without a line, and the site may refuse just this day
      const known = await CoreUtils.ignoreErrors(AddonCalendar.getStoredDayEvents(...date));
      if (known) return known;
      if (!CoreNetwork.isOnline()) return { events: [] };
      item.hasFailed = !item.loaded;
      throw error;
    });
    await this.fill(day, events);
    return day;
  }

  private async fill(day: AddonCalendarDayItem, events: AddonCalendarEvent[]): Promise<void> {
    const now = Date.now() / 1000;
    day.onlineEvents = await Promise.all(events.map((event) => AddonCalendarHelper.formatEventData(event)));
    day.events = this.changes.merge(day.moment, day.onlineEvents);
    day.hasOffline = hasOfflineChanges(day.onlineEvents, day.events);
    await Promise.all(
      day.events.map(async (event) => {
        event.ispast = day.isPastDay || (day.isCurrentDay && event.timestart + event.timeduration < now);
        event.formattedtime = await AddonCalendar.formatEventTime(event, this.timeFormat, true, day.moment.valueOf());
      }),
    );
    this.filterAndPublish(day, this.getFilter());
  }

  private filterAndPublish(day: AddonCalendarDayItem, filter: AddonCalendarFilter): void {
    day.filteredEvents = AddonCalendarHelper.getFilteredEvents(day.events, filter, this.categories);
    const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCalendarEventsSource, [
      dayKeyOf(day.moment),
    ]);
    if (!this.eventsSources.has(source)) {
      this.eventsSources.add(source);
      CoreRoutedItemsManagerSourcesTracker.addReference(source, this);
    }
    source.setEvents(day.filteredEvents);
    // the list already has the new events, and only tells its listeners
    void CoreUtils.ignoreErrors(source.reload());
  }
}

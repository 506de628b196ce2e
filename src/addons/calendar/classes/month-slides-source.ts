/*
 * Loads months for slides that the user swipes through, and works out what each of their days
 * shows. fetchData comes first, since loading a month relies on the changes and categories that it
 * reads. loadItemData then gets the weeks, loadDay merges the user's changes into each day, and
 * filterEvents derives the visible events. The merged events stay beside the filtered ones, so a
 * new filter needs no further request.
 */
import moment from 'moment';
import {
  type CoreSwipeSlidesDynamicItem,
  CoreSwipeSlidesDynamicItemsManagerSource,
} from '@/core/classes/items-management/swipe-slides-dynamic-items-manager-source';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreNetwork } from '@/core/services/network';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { AddonCalendar } from '../services/calendar';
import { type AddonCalendarDayData, AddonCalendarHelper } from '../services/calendar-helper';
import type { AddonCalendarCategories } from '../services/helper/filter';
import type { AddonCalendarDay, AddonCalendarEventToDisplay, AddonCalendarFilter, AddonCalendarWeek } from '../types';
import { loadCategories } from './filter';
import { AddonCalendarOfflineChanges } from './offline-changes';

export interface AddonCalendarMonthDay extends AddonCalendarDay, AddonCalendarDayData {
  /** In words. */
  periodName: string;
  /** The events as they will be once the site has got all changes of the user. */
  eventsFormated: AddonCalendarEventToDisplay[];
  /**
   * Derived from eventsFormated by filterEvents, which replaces it on each run. Empty until the
   * first run.
   */
  filteredEvents: AddonCalendarEventToDisplay[];
}

export interface AddonCalendarMonthItem extends CoreSwipeSlidesDynamicItem {
  /** Its first day. */
  moment: moment.Moment;
  weeks: AddonCalendarWeek<AddonCalendarMonthDay>[];
  weekDays: { shortname: string; fullname: string }[];
  isCurrentMonth: boolean;
  isPastMonth: boolean;
  /** Whether its events could not be loaded. */
  hasFailed?: boolean;
}

/** The months of the calendar. */
export class AddonCalendarMonthSlidesItemsManagerSource extends CoreSwipeSlidesDynamicItemsManagerSource<AddonCalendarMonthItem> {
  timeFormat?: string;
  /**
   * Undefined before the first read, after invalidateContent and when reading failed. In each case
   * the next fetchData tries again.
   */
  private categories?: AddonCalendarCategories;
  private readonly changes = new AddonCalendarOfflineChanges();

  /** @param getFilter What the page shows at the moment. */
  constructor(
    private readonly getFilter: () => AddonCalendarFilter | undefined,
    initialMonth: moment.Moment,
  ) {
    // startOf changes the moment it is called on, so the caller's own object moves to the start of
    // the month too.
    super({ moment: initialMonth.startOf('month') });
  }

  override getItemId({ moment: date }: Partial<AddonCalendarMonthItem>): string {
    return AddonCalendarHelper.getMonthId(date!);
  }

  /** Reads what all months need. */
  async fetchData(): Promise<void> {
    const loadFormat = async (): Promise<void> => {
      this.timeFormat = await AddonCalendar.getCalendarTimeFormat();
    };
    const loadAllCategories = async (): Promise<void> => {
      // With categories at hand, the right side isn't evaluated and nothing is requested.
      this.categories ??= await loadCategories();
    };
    await Promise.all([this.changes.load(), loadFormat(), loadAllCategories()]);
  }

  /**
   * Takes weeks instead of a whole month, because loadItemData calls it before the month is among
   * the items.
   */
  filterEvents(weeks: AddonCalendarWeek<AddonCalendarMonthDay>[], filter = this.getFilter()): void {
    for (const day of weeks.flatMap(({ days }) => days)) {
      day.filteredEvents = AddonCalendarHelper.getFilteredEvents(day.eventsFormated, filter, this.categories);
      // Must follow the line above, as the data of the day is worked out from the events that
      // passed the filter.
      AddonCalendarHelper.calculateDayData(day, day.filteredEvents);
    }
  }

  filterAll(): void {
    this.items?.forEach(({ weeks }) => this.filterEvents(weeks));
  }

  /** What a month shows, each event once. */
  getFilteredEvents({ weeks }: AddonCalendarMonthItem): AddonCalendarEventToDisplay[] {
    const events = weeks.flatMap(({ days }) => days).flatMap(({ filteredEvents }) => filteredEvents);
    // An event can appear on several days. The map keeps the place of the first and the object of
    // the last: the ids 7, 8, 7 give 7, 8, with the second object of 7.
    return [...new Map(events.map((event) => [event.id, event])).values()];
  }

  /** Marks an event as deleted, or no longer so, on each day that shows it. */
  markAsDeleted(eventId: number, deleted: boolean): void {
    // The flag is recorded in the changes as well as on the loaded days. Each day has its own
    // object for an event, so all matches are updated, not just the first.
    this.changes.setDeleted(eventId, deleted);
    const days = this.items?.flatMap(({ weeks }) => weeks).flatMap((week) => week.days) ?? [];
    days
      .flatMap(({ eventsFormated }) => eventsFormated)
      .filter(({ id }) => id === eventId)
      .forEach((event) => (event.deleted = deleted));
  }

  override async invalidateContent(month?: AddonCalendarMonthItem | null): Promise<void> {
    // moment counts months from 0, hence the + 1: December is 11 there and 12 here. Without a
    // month, only the shared data is invalidated.
    await CoreUtils.allPromisesIgnoringErrors([
      month && AddonCalendar.invalidateMonthlyEvents(month.moment.year(), month.moment.month() + 1),
      CoreCourses.invalidateCategories(0, true),
      AddonCalendar.invalidateTimeFormat(),
    ]);
    this.categories = undefined;
    if (month) month.dirty = true;
  }

  protected override getPreviousItem({
    moment: date,
  }: Partial<AddonCalendarMonthItem>): Partial<AddonCalendarMonthItem> {
    // subtract changes its moment in place. Without the clone, the slide that is asked for its
    // neighbour would itself move to another month.
    return { moment: date!.clone().subtract(1, 'month') };
  }

  protected override getNextItem({ moment: date }: Partial<AddonCalendarMonthItem>): Partial<AddonCalendarMonthItem> {
    return { moment: date!.clone().add(1, 'month') };
  }

  protected override async loadItemData(
    slide: Partial<AddonCalendarMonthItem>,
    preload = false,
  ): Promise<AddonCalendarMonthItem> {
    const first = slide.moment!;
    const year = first.year();
    const month = first.month() + 1;
    const today = moment();
    // A function, so that the empty month is built only when loading has failed.
    const getEmpty = () => AddonCalendarHelper.getOfflineMonthWeeks(year, month);
    if (!preload) slide.hasFailed = false;
    // The months before and after show what is stored on the device, so that there is something to see at once when the
    // user swipes.
    const loaded = preload
      ? AddonCalendar.getStoredMonthlyEvents(year, month)
      : AddonCalendar.getMonthlyEvents(year, month);
    const { weeks, daynames } = await loaded.catch((error) => {
      // A failed preload, or a failed load without a connection, ends in a month without events of
      // the site, into which loadDay still merges the user's changes. Other failures are passed
      // on.
      if (preload || !CoreNetwork.isOnline()) return getEmpty();
      // A slide that already has content doesn't count as failed, so its older events can stay in
      // view.
      slide.hasFailed = !slide.loaded;
      throw error;
    });
    const isCurrentMonth = first.isSame(today, 'month');
    const item: AddonCalendarMonthItem = {
      moment: first,
      weeks: await Promise.all(
        weeks.map(async (week) => ({
          ...week,
          days: await Promise.all(
            week.days.map((day) => this.loadDay(day, first.clone().date(day.mday), isCurrentMonth)),
          ),
        })),
      ),
      weekDays: AddonCalendar.getWeekDays(daynames[0]?.dayno),
      isCurrentMonth,
      isPastMonth: first.isBefore(today, 'month'),
    };
    // Needed before the month is returned, since loadDay leaves filteredEvents empty.
    this.filterEvents(item.weeks);
    return item;
  }

  private async loadDay(
    day: AddonCalendarDay,
    date: moment.Moment,
    isCurrentMonth: boolean,
  ): Promise<AddonCalendarMonthDay> {
    const today = moment();
    // In the current month the clock of the device decides, because the weeks may have been stored
    // on an earlier day: data stored on the 4th and shown on the 5th would still mark the 4th.
    const istoday = isCurrentMonth ? date.isSame(today, 'day') : day.istoday;
    const now = Date.now() / 1000;
    const events = await Promise.all(day.events.map((event) => AddonCalendarHelper.formatEventData(event)));
    // Compares the end with now, both in seconds: an event from 1000 that lasts 600 is past once
    // now exceeds 1600. On other days the events keep what formatEventData gave them.
    if (isCurrentMonth && istoday)
      events.forEach((event) => (event.ispast = event.timestart + event.timeduration < now));
    return {
      ...day,
      istoday,
      ispast: isCurrentMonth ? date.isBefore(today, 'day') : day.ispast,
      filteredEvents: [],
      periodName: CoreTimeUtils.userDate(date.valueOf(), 'core.strftimedaydate'),
      eventsFormated: this.changes.merge(date, events),
    };
  }
}

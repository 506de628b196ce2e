/*
 * Shows one month at a time in swipeable slides and tells the parent which day or event was
 * clicked. A slides manager, built in `ngOnInit`, knows the selected month, while its source
 * loads, filters and invalidates the months; the component mostly passes requests on to these two.
 * The first load, a refresh and the start of a new day go through `fetchData`, which sets
 * `hasFailed` and `loaded`. The filter comes from the parent and is compared at each change
 * detection, because its content can change while the object stays the same.
 */
import {
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  KeyValueDiffers,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import moment from 'moment';
import { CoreSwipeSlidesDynamicItemsManager } from '@/core/classes/items-management/swipe-slides-dynamic-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSwipeSlidesComponent } from '@/core/components/swipe-slides/swipe-slides';
import { isNotOff } from '@/core/directives/flags';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { newDay } from '@/core/singletons/new-day';
import { CoreTime } from '@/core/singletons/time';
import { copyToDeviceCalendar } from '../../classes/device-calendar';
import {
  type AddonCalendarMonthDay,
  type AddonCalendarMonthItem,
  AddonCalendarMonthSlidesItemsManagerSource,
} from '../../classes/month-slides-source';
import { ADDON_CALENDAR_UNDELETED_EVENT_EVENT } from '../../constants';
import type { AddonCalendarEventToDisplay, AddonCalendarFilter } from '../../types';

const ERROR = 'addon.calendar.errorloadevents';

/** How many lines a day has for its events. */
const MAX_EVENTS = 4;

/** The calendar, a month at a time. */
@Component({
  selector: 'addon-calendar-calendar',
  templateUrl: './calendar.html',
  styleUrls: ['../period.scss', './calendar.scss'],
  host: { '[attr.hidden]': 'hidden || null' },
  standalone: false,
})
export class AddonCalendarCalendarComponent implements OnInit, OnChanges, DoCheck, OnDestroy {
  @Input() initialYear?: number;
  /** From 1. */
  @Input() initialMonth?: number;
  @Input() filter?: AddonCalendarFilter;
  @Input() hidden = false;
  @Input({ transform: isNotOff }) canNavigate = true;
  @Input({ transform: isNotOff }) displayNavButtons = true;
  @Output() readonly onEventClicked = new EventEmitter<number>();
  @Output() readonly onDayClicked = new EventEmitter<{ day: number; month: number; year: number }>();

  @ViewChild(CoreSwipeSlidesComponent) private slides?: CoreSwipeSlidesComponent<AddonCalendarMonthItem>;

  loaded = false;
  hasFailed = false;
  periodName = '';
  manager?: CoreSwipeSlidesDynamicItemsManager<AddonCalendarMonthItem, AddonCalendarMonthSlidesItemsManagerSource>;

  /**
   * Starts from an empty object, and a missing filter is compared as an empty one too, so having
   * no filter doesn't count as a change.
   */
  private readonly filterDiffer = inject(KeyValueDiffers).find({}).create<string, unknown>();
  private readonly logView = CoreTime.once((month: AddonCalendarMonthItem) => this.performLogView(month));
  /**
   * Registered while the component is constructed, before `ngOnInit` has built the manager, hence
   * the optional access. It listens for the site that is current at that moment.
   */
  private readonly undeletedObserver = CoreEvents.on(
    ADDON_CALENDAR_UNDELETED_EVENT_EVENT,
    ({ eventId }) => {
      this.manager?.getSource().markAsDeleted(eventId, false);
    },
    CoreSites.getCurrentSiteId(),
  );

  constructor() {
    // `takeUntilDestroyed` without an argument needs an injection context, so this subscription
    // has to stay in the constructor.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => {
      this.manager?.getSource().markAllItemsDirty();
      void this.fetchData();
    });
  }

  get timeFormat(): string {
    return this.manager?.getSource().timeFormat ?? 'core.strftimetime';
  }

  /**
   * Null until the manager exists and has a selected item. Callers have to allow for that.
   */
  get selectedMonth(): AddonCalendarMonthItem | null {
    return this.manager?.getSelectedItem() ?? null;
  }

  ngOnInit(): void {
    const { initialYear, initialMonth } = this;
    const today = moment();
    // Inputs count months from 1 and moment from 0, so an `initialMonth` of 3 becomes 2, which is
    // March. Without a month, or with 0, today's month is taken. The day is left out, so the
    // result is the first of the month at midnight.
    const month = moment({ year: initialYear ?? today.year(), month: initialMonth ? initialMonth - 1 : today.month() });
    // The filter is handed over as a function, so the source gets the current object even after
    // the parent has bound another one.
    this.manager = new CoreSwipeSlidesDynamicItemsManager(
      new AddonCalendarMonthSlidesItemsManagerSource(() => this.filter, month),
    );
    // Must be registered before the first fetch, so that the name is set when a month gets
    // selected. `performLogView` uses the name as well.
    this.manager.addListener({
      onSelectedItemUpdated: (item) =>
        (this.periodName = CoreTimeUtils.userDate(item.moment.valueOf(), 'core.strftimemonthyear')),
    });
    void this.fetchData();
  }

  ngOnChanges({ hidden }: SimpleChanges): void {
    // The slides had no width while they were hidden. The event makes them measure themselves again.
    if (hidden && !hidden.firstChange && !this.hidden) window.dispatchEvent(new Event('resize'));
  }

  /**
   * Runs at each change detection, so it has to stay cheap: `diff` gives null when no key or value
   * has changed, and then nothing is filtered.
   */
  ngDoCheck(): void {
    // the page changes the filter in place, which `ngOnChanges` doesn't notice
    if (this.filterDiffer.diff((this.filter ?? {}) as Record<string, unknown>)) this.manager?.getSource().filterAll();
  }

  ngOnDestroy(): void {
    this.undeletedObserver.off();
    this.manager?.destroy();
  }

  /** @param afterChange Whether events have changed: then the other months are old, too. */
  async refreshData(afterChange = false): Promise<void> {
    const source = this.manager?.getSource();
    // The order matters: months are marked and the content is invalidated before `fetchData` asks
    // for it again.
    if (afterChange) source?.markAllItemsDirty();
    await source?.invalidateContent(this.selectedMonth);
    await this.fetchData();
  }

  async retry(refresher: CoreRefresher): Promise<void> {
    await this.refreshData();
    refresher.complete();
  }

  loadNext(): void {
    this.slides?.slideNext();
  }

  loadPrevious(): void {
    this.slides?.slidePrev();
  }

  async goToCurrentMonth(): Promise<void> {
    const today = moment();
    await this.viewMonth(today.month() + 1, today.year());
  }

  /** @param month From 1. */
  async viewMonth(month: number, year: number): Promise<void> {
    const { manager, slides } = this;
    const item = { moment: moment({ year, month: month - 1 }) };
    // The slides are a view child and don't exist before the view is rendered; until then the call
    // does nothing.
    if (!manager || !slides) return;
    this.loaded = false;
    try {
      // The month is loaded first, so that the slides move to an item that the source has already
      // dealt with. If loading fails, the selected month stays and the error is shown.
      await manager.getSource().loadItem(item);
      await slides.slideToItem(item);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, ERROR, true);
    } finally {
      this.loaded = true;
    }
  }

  /** As many as there is room for, with a line for the rest. */
  getShownEvents({ filteredEvents }: AddonCalendarMonthDay): AddonCalendarEventToDisplay[] {
    // With 4 events all 4 are returned. With 6 only the first 3 are, which leaves the fourth line
    // free to stand for the other 3.
    return filteredEvents.length > MAX_EVENTS ? filteredEvents.slice(0, MAX_EVENTS - 1) : filteredEvents;
  }

  dayClicked(day: number): void {
    const date = this.selectedMonth?.moment;
    // Turns moment's month, from 0, back into one from 1, as the inputs and `viewMonth` count.
    if (date) this.onDayClicked.emit({ day, month: date.month() + 1, year: date.year() });
  }

  eventClicked(event: Event, eventId: number): void {
    // Keeps the click from bubbling up to a surrounding element, where it could count as a click
    // on the day as well.
    event.stopPropagation();
    this.onEventClicked.emit(eventId);
  }

  /** Copies what the month shows into the calendar of the device. */
  async copyToDevice(): Promise<void> {
    const month = this.selectedMonth;
    // The assertion holds because `selectedMonth` is only non-null when there is a manager.
    if (month) await copyToDeviceCalendar(this.manager!.getSource().getFilteredEvents(month));
  }

  /**
   * Catches its own errors, so callers can start it without waiting. `hasFailed` is reset only
   * after both steps have succeeded, and a view is logged only then. `loaded` becomes true either
   * way, so a failure can't leave the page waiting.
   */
  private async fetchData(): Promise<void> {
    try {
      const source = this.manager!.getSource();
      await source.fetchData();
      await source.load(this.selectedMonth ?? undefined);
      this.hasFailed = false;
      if (this.selectedMonth) this.logView(this.selectedMonth);
    } catch (error) {
      this.hasFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, ERROR, true);
    } finally {
      this.loaded = true;
    }
  }

  private performLogView({ moment: date }: AddonCalendarMonthItem): void {
    const course = this.filter?.courseId;
    // Moment's `unix()` gives seconds, unlike the milliseconds from `valueOf()` that the period
    // name is made of.
    const time = date.unix();
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_calendar_get_calendar_monthly_view',
      name: Translate.instant('addon.calendar.detailedmonthviewtitle', { $a: this.periodName }),
      data: { course, time, category: 'calendar' },
      url: CoreUrlUtils.addParamsToUrl('/calendar/view.php?view=month', { course, time }),
    });
  }
}

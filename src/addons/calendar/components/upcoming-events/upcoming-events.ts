/*
 * Lists the coming events, combining those of the site with changes that still wait on the device.
 * `fetchData` builds the full list in `events`, and `filterEvents` derives the visible
 * `filteredEvents` from it, so a changed filter needs no new request. The filter is compared at
 * each change detection. Refreshing invalidates the cached answers first and then takes the same
 * path as the first load.
 */
import {
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  KeyValueDiffers,
  type OnDestroy,
  type OnInit,
  Output,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreConstants } from '@/core/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { newDay } from '@/core/singletons/new-day';
import { CoreTime } from '@/core/singletons/time';
import { loadCategories } from '../../classes/filter';
import { withoutWaiting } from '../../classes/offline-changes';
import { ADDON_CALENDAR_UNDELETED_EVENT_EVENT } from '../../constants';
import { AddonCalendar } from '../../services/calendar';
import { AddonCalendarHelper } from '../../services/calendar-helper';
import { AddonCalendarOffline } from '../../services/calendar-offline';
import type { AddonCalendarCategories } from '../../services/helper/filter';
import type { AddonCalendarEventToDisplay, AddonCalendarFilter } from '../../types';

/** What comes next. */
@Component({ selector: 'addon-calendar-upcoming-events', templateUrl: './upcoming-events.html', standalone: false })
export class AddonCalendarUpcomingEventsComponent implements OnInit, DoCheck, OnDestroy {
  @Input() filter?: AddonCalendarFilter;
  @Output() readonly onEventClicked = new EventEmitter<number>();

  filteredEvents: AddonCalendarEventToDisplay[] = [];
  loaded = false;
  /** Whether there is nothing because it could not be loaded. */
  hasFailed = false;

  private readonly filterDiffer = inject(KeyValueDiffers).find({}).create<string, unknown>();
  private readonly logView = CoreTime.once(() => this.performLogView());
  /**
   * The unfiltered list. It survives a failed fetch, so the events loaded earlier stay in view.
   */
  private events: AddonCalendarEventToDisplay[] = [];
  private categories?: AddonCalendarCategories;
  private readonly undeletedObserver = CoreEvents.on(
    ADDON_CALENDAR_UNDELETED_EVENT_EVENT,
    ({ eventId }) => {
      // Changes the event objects in place, without reading anything again.
      this.events.filter(({ id }) => id === eventId).forEach((event) => (event.deleted = false));
    },
    CoreSites.getCurrentSiteId(),
  );

  constructor() {
    // What counts as upcoming depends on the time, so the list is built again when a new day
    // begins.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => void this.fetchData());
  }

  ngOnInit(): void {
    void this.fetchData();
  }

  ngDoCheck(): void {
    // the page changes the filter in place, which `ngOnChanges` doesn't notice
    if (this.filterDiffer.diff((this.filter ?? {}) as Record<string, unknown>)) this.filterEvents();
  }

  ngOnDestroy(): void {
    this.undeletedObserver.off();
  }

  async retry(refresher: CoreRefresher): Promise<void> {
    await this.refreshData();
    refresher.complete();
  }

  async refreshData(): Promise<void> {
    // Failures are ignored here: even if something can't be invalidated, the fetch below still
    // runs.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonCalendar.invalidateAllUpcomingEvents(),
      CoreCourses.invalidateCategories(0, true),
      AddonCalendar.invalidateLookAhead(),
      AddonCalendar.invalidateTimeFormat(),
    ]);
    // Has to be cleared, or `??=` in `fetchData` would keep the old categories.
    this.categories = undefined;
    await this.fetchData();
  }

  private async fetchData(): Promise<void> {
    try {
      // All requests run side by side, and one failure rejects the whole. The last entry has no
      // result to unpack; it only fills `categories`, which has to be there before the events are
      // filtered.
      const [online, offline, deletedIds, lookAhead, format] = await Promise.all([
        AddonCalendar.getUpcomingEvents(),
        AddonCalendarOffline.getAllEditedEvents(),
        AddonCalendarOffline.getAllDeletedEventsIds(),
        AddonCalendar.getCalendarLookAhead(),
        AddonCalendar.getCalendarTimeFormat(),
        (async () => {
          this.categories ??= await loadCategories();
        })(),
      ]);
      // In seconds, to match `timestart` and `timeduration`. The look-ahead is in days, so 7 puts
      // the limit seven days after now.
      const now = Date.now() / 1000;
      const limit = now + lookAhead * CoreConstants.SECONDS_DAY;
      // An event with a version waiting on the device is removed here and comes back through
      // `fromDevice`, so it isn't listed twice.
      const fromSite = await Promise.all(
        withoutWaiting(online.events, offline).map((event) => AddonCalendarHelper.formatEventData(event)),
      );
      fromSite.forEach((event) => (event.deleted = deletedIds.includes(event.id)));
      // Keeps events that haven't ended and don't start after the limit. One that began an hour
      // ago and lasts 7200 seconds stays; with 1800 seconds it has ended and is dropped. The
      // site's own answer isn't cut like this.
      const fromDevice = offline
        .map((event) => AddonCalendarHelper.formatOfflineEventData(event))
        .filter(({ timestart, timeduration }) => timestart + timeduration >= now && !(timestart > limit));

      // Sorting is only needed when two lists are joined; otherwise the order of the site's answer
      // is kept.
      this.events = fromDevice.length ? AddonCalendarHelper.sortEvents([...fromSite, ...fromDevice]) : fromSite;
      // The times are written into the events before the list is filtered, so that no event is
      // shown without one.
      await Promise.all(
        this.events.map(async (event) => {
          event.formattedtime = await AddonCalendar.formatEventTime(event, format);
        }),
      );
      this.filterEvents();
      this.hasFailed = false;
      this.logView();
    } catch (error) {
      // Counts as failed only when there are no earlier events to show. The error message appears
      // in both cases.
      this.hasFailed = !this.events.length;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.calendar.errorloadevents', true);
    } finally {
      this.loaded = true;
    }
  }

  /**
   * Called after a fetch and whenever the filter changes. Before the first fetch it simply works
   * on an empty list.
   */
  private filterEvents(): void {
    this.filteredEvents = AddonCalendarHelper.getFilteredEvents(this.events, this.filter, this.categories);
  }

  private performLogView(): void {
    const course = this.filter?.courseId;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_calendar_get_calendar_upcoming_view',
      name: Translate.instant('addon.calendar.upcomingevents'),
      data: { course, category: 'calendar' },
      url: CoreUrlUtils.addParamsToUrl('/calendar/view.php?view=upcoming', { course }),
    });
  }
}

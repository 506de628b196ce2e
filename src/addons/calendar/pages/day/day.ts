/*
 * Shows the calendar a day at a time and keeps it in step with changes made elsewhere in the app.
 * A slides manager holds the selected day and its source holds the events; both exist from
 * `ngOnInit` on. App events either flag one event as deleted or reload, which runs through
 * `refreshData` and `fetchData`, with a sync before the reading where one is asked for. The
 * route's parameters choose the day and the filter, at the start and again whenever they change.
 * All subscriptions end in `ngOnDestroy`.
 */
import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import moment from 'moment';
import { skip, type Subscription } from 'rxjs';
import { CoreSwipeSlidesDynamicItemsManager } from '@/core/classes/items-management/swipe-slides-dynamic-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSwipeSlidesComponent } from '@/core/components/swipe-slides/swipe-slides';
import { CoreConstants } from '@/core/constants';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreRouteParamOptions } from '@/core/services/navigator/types';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { newDay } from '@/core/singletons/new-day';
import { CoreTime } from '@/core/singletons/time';
import {
  type AddonCalendarDayItem,
  AddonCalendarDaySlidesItemsManagerSource,
  dayKeyOf,
} from '../../classes/day-slides-source';
import { CALENDAR_EVENT_TYPES, newCalendarFilter } from '../../classes/filter';
import { AddonCalendarFilterComponent } from '../../components/filter/filter';
import * as constants from '../../constants';
import { AddonCalendarSync } from '../../services/calendar-sync';
import type { AddonCalendarFilter } from '../../types';

/** The calendar, a day at a time. */
@Component({
  selector: 'page-addon-calendar-day',
  templateUrl: './day.html',
  styleUrl: '../../components/period.scss',
  standalone: false,
})
export class AddonCalendarDayPage implements OnInit, OnDestroy {
  @ViewChild(CoreSwipeSlidesComponent) private slides?: CoreSwipeSlidesComponent<AddonCalendarDayItem>;

  /**
   * Shared with the filter component, which changes it in place. It is replaced as a whole when
   * the route's parameters change.
   */
  filter = newCalendarFilter();
  periodName = '';
  loaded = false;
  hasFailed = false;
  isOnline = CoreNetwork.isOnline();
  syncIcon: string = CoreConstants.ICON_LOADING;
  manager?: CoreSwipeSlidesDynamicItemsManager<AddonCalendarDayItem, AddonCalendarDaySlidesItemsManagerSource>;

  private readonly route = inject(ActivatedRoute);
  private readonly currentSiteId = CoreSites.getCurrentSiteId();
  private readonly logView = CoreTime.once((day: AddonCalendarDayItem) => this.performLogView(day));
  private readonly observers: CoreEventObserver[];
  private readonly networkSubscription: Subscription;
  private paramsSubscription?: Subscription;

  get selectedDay(): AddonCalendarDayItem | null {
    return this.manager?.getSelectedItem() ?? null;
  }

  /**
   * Undefined until `ngOnInit`. The observers are registered earlier, in the constructor, and so
   * use it with `?.`.
   */
  get source(): AddonCalendarDaySlidesItemsManagerSource | undefined {
    return this.manager?.getSource();
  }

  constructor() {
    const siteId = this.currentSiteId;
    // Makes a handler. A local change passes true, so that it is sent to the site at once; after a
    // finished sync false is passed, because another sync would be pointless and could announce
    // itself again.
    const reload = (sync: boolean) => (): void => {
      this.source?.markAllItemsUnloaded();
      void this.refreshData(sync, true);
    };
    this.observers = [
      CoreEvents.onMultiple(
        [
          constants.ADDON_CALENDAR_NEW_EVENT_EVENT,
          constants.ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT,
          constants.ADDON_CALENDAR_EDIT_EVENT_EVENT,
        ],
        reload(true),
        siteId,
      ),
      CoreEvents.on(constants.ADDON_CALENDAR_AUTO_SYNCED, reload(false), siteId),
      CoreEvents.on(
        constants.ADDON_CALENDAR_MANUAL_SYNCED,
        ({ source, day }) => {
          // after a sync that it has started itself, this page reads the events anyway
          if (source !== 'day' || !this.selectedDay?.moment.isSame(day, 'day')) reload(false)();
        },
        siteId,
      ),
      CoreEvents.on(
        constants.ADDON_CALENDAR_DELETED_EVENT_EVENT,
        ({ eventId, sent }) => {
          // Once the site knows, the days are read again. While the deletion waits on the device,
          // the event stays in the list, flagged, so that it can still be restored.
          if (sent) reload(false)();
          else this.source?.markAsDeleted(eventId, true);
        },
        siteId,
      ),
      CoreEvents.on(
        constants.ADDON_CALENDAR_UNDELETED_EVENT_EVENT,
        ({ eventId }) => this.source?.markAsDeleted(eventId, false),
        siteId,
      ),
      CoreEvents.on(constants.ADDON_CALENDAR_FILTER_CHANGED_EVENT, (filter) => this.applyFilter(filter)),
    ];
    // Belongs in the constructor, because `takeUntilDestroyed` without an argument needs an
    // injection context.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => {
      this.source?.markAllItemsDirty();
      void this.fetchData();
    });
    this.networkSubscription = CoreNetwork.onChange().subscribe(() =>
      Zone.run(() => {
        this.isOnline = CoreNetwork.isOnline();
      }),
    );
  }

  ngOnInit(): void {
    const { route } = this;
    const day = readDay({ route });
    this.filter = readFilter({ route });
    // The source asks for the filter through a function, since `applyFilter` may put another
    // object in its place.
    this.manager = new CoreSwipeSlidesDynamicItemsManager(
      new AddonCalendarDaySlidesItemsManagerSource(() => this.filter, day),
    );
    this.manager.addListener({
      onSelectedItemUpdated: (item) =>
        (this.periodName = CoreTimeUtils.userDate(item.moment.valueOf(), 'core.strftimedaydate')),
    });
    // The first load starts with a sync, so that waiting changes can reach the site before its
    // events are read.
    void this.fetchData(true);
    // the router keeps this page when a link leads to another day, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(route)
      .pipe(skip(1))
      .subscribe((params) => {
        // `applyFilter` sets the new filter before its first `await`, so `goToDay` already loads
        // the day with it.
        void this.applyFilter(readFilter({ params }));
        void this.goToDay(readDay({ params }));
      });
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.observers.forEach((observer) => observer.off());
    this.networkSubscription.unsubscribe();
    // Done before the manager, through which the source is reached, is destroyed.
    this.source?.forgetRelatedSources();
    this.manager?.destroy();
  }

  async fetchData(sync = false): Promise<void> {
    this.syncIcon = CoreConstants.ICON_LOADING;
    this.isOnline = CoreNetwork.isOnline();
    // Has to finish before the events are read, or the page would show the state from before the
    // sync.
    if (sync) await this.sync();
    void AddonCalendarSync.showSyncWarnings(constants.ADDON_CALENDAR_SYNC_ID);
    try {
      // General data comes first, then the selected day. An error in either is caught here, so
      // callers can start this method without waiting for it, and the two lines at the end still
      // run.
      await this.source!.fetchData(this.filter.courseId);
      await this.source!.load(this.selectedDay ?? undefined);
      this.hasFailed = false;
      if (this.selectedDay) this.logView(this.selectedDay);
    } catch (error) {
      this.hasFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.calendar.errorloadevents', true);
    }
    this.loaded = true;
    this.syncIcon = CoreConstants.ICON_SYNC;
  }

  async doRefresh(refresher?: CoreRefresher, done?: () => void): Promise<void> {
    // A refresh during the first load or a jump to another day is ignored; that work reads the
    // events anyway.
    if (!this.loaded) return;
    // Errors are swallowed so that the refresher is completed in any case.
    await CoreUtils.ignoreErrors(this.refreshData(true));
    void refresher?.complete();
    done?.();
  }

  /** @param afterChange Whether events have changed: then their days have been read again already. */
  async refreshData(sync = false, afterChange = false): Promise<void> {
    this.syncIcon = CoreConstants.ICON_LOADING;
    // After a change the second argument is false, so the source is told to treat its days
    // differently than on a refresh by the user.
    await this.source?.invalidateContent(this.selectedDay, !afterChange);
    await this.fetchData(sync);
  }

  gotoEvent(eventId: number, day: AddonCalendarDayItem): void {
    void CoreNavigator.navigateToSitePath(`/calendar/event/${eventId}`, { params: { date: dayKeyOf(day.moment) } });
  }

  openEdit(): void {
    const { courseId } = this.filter;
    const now = moment();
    // Joins the selected day with the present time: with 14 March selected at 10:35, the form
    // opens for 14 March, 10:35. `hour` and `minute` change a moment in place, so without `clone`
    // the day item itself would be altered. The result is in milliseconds.
    const timestamp = this.selectedDay?.moment.clone().hour(now.hour()).minute(now.minute()).valueOf();
    // The course is only added when the filter has one; spreading `undefined` or 0 adds nothing.
    void CoreNavigator.navigateToSitePath('/calendar/edit/0', { params: { timestamp, ...(courseId && { courseId }) } });
  }

  async openFilter(): Promise<void> {
    // Passes the filter object itself. A choice made there changes it at once and comes back
    // through the filter event to `applyFilter`, so closing the modal needs no result.
    await CoreDomUtils.openSideModal({
      component: AddonCalendarFilterComponent,
      componentProps: { courses: this.source?.courses, filter: this.filter },
    });
  }

  loadNext(): void {
    this.slides?.slideNext();
  }

  loadPrevious(): void {
    this.slides?.slidePrev();
  }

  async goToCurrentDay(): Promise<void> {
    await this.goToDay(moment().startOf('day'));
  }

  private async applyFilter(filter: AddonCalendarFilter): Promise<void> {
    this.filter = filter;
    this.source?.filterAllDayEvents(filter);
    // Whether the user can create events may differ by course, so it is determined again for the
    // new filter.
    await this.source?.loadCanCreate(filter.courseId);
  }

  /**
   * Loads the day before sliding to it. Does nothing while the slides aren't rendered, and after
   * an error the selected day stays.
   */
  private async goToDay(day: moment.Moment): Promise<void> {
    const { source, slides } = this;
    if (!source || !slides) return;
    this.loaded = false;
    try {
      await source.loadItem({ moment: day });
      await slides.slideToItem({ moment: day });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.calendar.errorloadevents', true);
    }
    this.loaded = true;
  }

  /** Errors are only shown to users who have asked for the sync. */
  private async sync(): Promise<void> {
    // A failed sync becomes `undefined` and counts as nothing updated, so `fetchData` goes on to
    // read the events.
    const result = await AddonCalendarSync.syncEvents().catch(() => undefined);
    void CoreRefusedWork.showWarnings(result?.warnings ?? []);
    if (!result?.updated) return;
    // Forgets the loaded days before telling others. The event names this page and its day, by
    // which the page's own observer recognises it and doesn't reload a second time.
    this.source?.markAllItemsUnloaded();
    CoreEvents.trigger(
      constants.ADDON_CALENDAR_MANUAL_SYNCED,
      { ...result, source: 'day', day: this.selectedDay?.moment.valueOf() },
      this.currentSiteId,
    );
  }

  private performLogView({ moment: date }: AddonCalendarDayItem): void {
    // The filter's course is undefined when events of all courses are shown.
    const course = this.filter.courseId;
    const time = date.unix();
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_calendar_get_calendar_day_view',
      name: Translate.instant('addon.calendar.dayviewtitle', { $a: this.periodName }),
      data: { course, time, category: 'calendar' },
      url: CoreUrlUtils.addParamsToUrl('/calendar/view.php?view=day', { course, time }),
    });
  }
}

/** The day that the page is opened for; today when none is given. */
function readDay(options: CoreRouteParamOptions): moment.Moment {
  const number = (name: string): number | undefined => CoreNavigator.getRouteNumberParam(name, options);
  const today = moment();
  // Parameters count months from 1 and moment from 0, so 12 becomes 11, December. Each part that
  // is missing is taken from today, and the time is midnight.
  const month = number('month');
  return moment({
    year: number('year') ?? today.year(),
    month: month ? month - 1 : today.month(),
    date: number('day') ?? today.date(),
  });
}

function readFilter(options: CoreRouteParamOptions): AddonCalendarFilter {
  const filter = newCalendarFilter(CoreNavigator.getRouteNumberParam('courseId', options));
  // A type without a parameter counts as switched on; only an explicit false hides it.
  for (const type of CALENDAR_EVENT_TYPES) filter[type] = CoreNavigator.getRouteBooleanParam(type, options) ?? true;
  filter.categoryId = CoreNavigator.getRouteNumberParam('categoryId', options);
  // Must come after the loop that sets the types. It can only turn `filtered` on: with `user` off
  // it becomes true even without a course.
  filter.filtered ||= CALENDAR_EVENT_TYPES.some((type) => !filter[type]);
  return filter;
}

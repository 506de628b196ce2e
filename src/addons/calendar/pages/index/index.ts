/*
 * Shows the calendar as a month or as a list of upcoming events, and keeps it in step with the
 * route, the filter, the connection and changes made elsewhere. Route parameters go through open,
 * which sets the filter, year and month and starts a load. Changes announced by events go through
 * refreshAfterChange to refreshData, which refreshes the child views and then calls fetchData.
 * That one synchronizes if asked, and then reads the courses, the right to create events and
 * whether anything waits to be sent. The fields loaded and syncIcon carry the state of this cycle.
 */
import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { newCalendarFilter } from '../../classes/filter';
import { AddonCalendarCalendarComponent } from '../../components/calendar/calendar';
import { AddonCalendarFilterComponent } from '../../components/filter/filter';
import { AddonCalendarUpcomingEventsComponent } from '../../components/upcoming-events/upcoming-events';
import * as constants from '../../constants';
import { AddonCalendar } from '../../services/calendar';
import { AddonCalendarHelper } from '../../services/calendar-helper';
import { AddonCalendarOffline } from '../../services/calendar-offline';
import { AddonCalendarSync } from '../../services/calendar-sync';

/** The calendar: a month, or what comes next. */
@Component({ selector: 'page-addon-calendar-index', templateUrl: './index.html', standalone: false })
export class AddonCalendarIndexPage implements OnInit, OnDestroy {
  @ViewChild(AddonCalendarCalendarComponent) private calendarComponent?: AddonCalendarCalendarComponent;
  @ViewChild(AddonCalendarUpcomingEventsComponent)
  private upcomingEventsComponent?: AddonCalendarUpcomingEventsComponent;

  filter = newCalendarFilter();
  courses: object[] = [];
  canCreate = false;
  hasOffline = false;
  isOnline = CoreNetwork.isOnline();
  loaded = false;
  syncIcon: string = CoreConstants.ICON_LOADING;
  showCalendar = true;
  /** Whether the list of upcoming events was shown before. It is only created when it is first shown. */
  loadUpcoming = false;
  year?: number;
  month?: number;

  private readonly route = inject(ActivatedRoute);
  /**
   * Read once when the page is made, so that the observers and the event triggered in sync stay
   * with the same site.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly deepLinkManager = new CoreMainMenuDeepLinkManager();
  private readonly observers: CoreEventObserver[];
  private readonly subscriptions: Subscription[] = [];

  constructor() {
    const { siteId } = this;
    // With true, the refresh also sends what waits, as after a new or edited event. With false it
    // only reads again: after a sync, true would start the next sync at once.
    const refresh = (sync: boolean) => () => this.refreshAfterChange(sync);
    this.observers = [
      CoreEvents.on(
        constants.ADDON_CALENDAR_NEW_EVENT_EVENT,
        ({ eventId }) => {
          // Without an id there is no refresh. Events that exist only on the device have negative
          // ids, which pass this check.
          if (eventId) refresh(true)();
        },
        siteId,
      ),
      CoreEvents.on(constants.ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT, refresh(true), siteId),
      CoreEvents.on(constants.ADDON_CALENDAR_EDIT_EVENT_EVENT, refresh(true), siteId),
      CoreEvents.on(constants.ADDON_CALENDAR_DELETED_EVENT_EVENT, refresh(false), siteId),
      CoreEvents.on(constants.ADDON_CALENDAR_AUTO_SYNCED, refresh(false), siteId),
      CoreEvents.on(
        constants.ADDON_CALENDAR_MANUAL_SYNCED,
        ({ source }) => {
          // The page triggers this event itself in sync, and refreshes both views there. Without
          // the check, its own sync would lead to a second refresh.
          if (source !== 'index') refresh(false)();
        },
        siteId,
      ),
      CoreEvents.on(
        constants.ADDON_CALENDAR_UNDELETED_EVENT_EVENT,
        async () => {
          this.hasOffline = await AddonCalendarOffline.hasOfflineData();
        },
        siteId,
      ),
      CoreEvents.on(constants.ADDON_CALENDAR_FILTER_CHANGED_EVENT, async (filter) => {
        // The whole object is replaced, and the right to create events depends on its course, so
        // that is asked again.
        this.filter = filter;
        this.canCreate = await AddonCalendarHelper.canEditEvents(filter.courseId);
      }),
    ];
    this.subscriptions.push(
      CoreNetwork.onChange().subscribe(() =>
        Zone.run(() => {
          this.isOnline = CoreNetwork.isOnline();
        }),
      ),
    );
  }

  ngOnInit(): void {
    this.loadUpcoming = !!CoreNavigator.getRouteBooleanParam('upcoming', { route: this.route });
    this.showCalendar = !this.loadUpcoming;
    // The router keeps this page when a link leads to another month, and only changes its parameters. Whether the month
    // or the list is shown stays the choice of the user.
    this.subscriptions.push(CoreNavigator.watchParams(this.route).subscribe((params) => this.open(params)));
    this.deepLinkManager.treatLink();
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
  }

  async fetchData(sync = false, showErrors = false): Promise<void> {
    this.syncIcon = CoreConstants.ICON_LOADING;
    this.isOnline = CoreNetwork.isOnline();
    // The sync has to end before the reads below, because sending what waits can change
    // hasOffline.
    if (sync) await this.sync(showErrors);
    void AddonCalendarSync.showSyncWarnings(constants.ADDON_CALENDAR_SYNC_ID);
    try {
      const { courseId } = this.filter;
      const [{ courses }, canCreate, hasOffline] = await Promise.all([
        CoreCoursesHelper.getCoursesForPopover(courseId),
        AddonCalendarHelper.canEditEvents(courseId),
        AddonCalendarOffline.hasOfflineData(),
      ]);
      // Assigned together once all three have arrived. If one of them fails, the page keeps its
      // former values.
      Object.assign(this, { courses, canCreate, hasOffline });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.calendar.errorloadevents', true);
    }
    // Reached after a failed read too, as the error is caught above. Otherwise doRefresh would go
    // on returning early.
    this.loaded = true;
    this.syncIcon = CoreConstants.ICON_SYNC;
  }

  async doRefresh(refresher?: { complete(): Promise<void> }, done?: () => void, showErrors = false): Promise<void> {
    if (!this.loaded) return;
    // Errors are dropped, so that the refresher is completed and done is called even if the
    // refresh fails.
    await CoreUtils.ignoreErrors(this.refreshData(true, showErrors));
    void refresher?.complete();
    done?.();
  }

  /** @param afterChange Whether events have changed: then both views are old. */
  async refreshData(sync = false, showErrors = false, afterChange = false): Promise<void> {
    this.syncIcon = CoreConstants.ICON_LOADING;
    // A plain refresh renews only the view on display. With showCalendar true and afterChange
    // false, the last entry is just false and the list stays as it is. A view that does not exist
    // yet gives undefined.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonCalendar.invalidateAllowedEventTypes(),
      (afterChange || this.showCalendar) && this.calendarComponent?.refreshData(afterChange),
      (afterChange || !this.showCalendar) && this.upcomingEventsComponent?.refreshData(),
    ]);
    // Has to follow the invalidation, because fetchData works out canCreate from the allowed event
    // types.
    await this.fetchData(sync, showErrors);
  }

  gotoEvent(eventId: number): void {
    void CoreNavigator.navigateToSitePath(`/calendar/event/${eventId}`);
  }

  gotoDay(date: { day: number; month: number; year: number }): void {
    void CoreNavigator.navigateToSitePath('/calendar/day', { params: { ...date, ...this.filter } });
  }

  async openFilter(): Promise<void> {
    const { courses, filter } = this;
    // Nothing is taken from the result of the modal. A new filter reaches the page through the
    // observer of ADDON_CALENDAR_FILTER_CHANGED_EVENT.
    await CoreDomUtils.openSideModal({ component: AddonCalendarFilterComponent, componentProps: { courses, filter } });
  }

  /**
   * The id 0 opens the form for a new event, with the filtered course passed along if there is
   * one.
   */
  openEdit(eventId = 0): void {
    const { courseId } = this.filter;
    void CoreNavigator.navigateToSitePath(`/calendar/edit/${eventId}`, { params: courseId ? { courseId } : {} });
  }

  openSettings(): void {
    void CoreNavigator.navigateToSitePath('/calendar/calendar-settings');
  }

  toggleDisplay(): void {
    this.showCalendar = !this.showCalendar;
    // Once true, this stays true, so the list is kept when the user goes back to the month. From
    // showCalendar true and loadUpcoming false, one call gives false and true, the next one true
    // and true.
    this.loadUpcoming ||= !this.showCalendar;
  }

  private open(params: Params): void {
    this.filter.courseId = CoreNavigator.getRouteNumberParam('courseId', { params });
    // A missing course and a course id of 0 both count as no filter.
    this.filter.filtered = !!this.filter.courseId;
    this.year = CoreNavigator.getRouteNumberParam('year', { params });
    this.month = CoreNavigator.getRouteNumberParam('month', { params });
    // This is also the first load of the page, as ngOnInit starts none itself. Errors of the sync
    // stay silent here, because showErrors is left false.
    void this.fetchData(true);
    // Needs both parameters. On the first parameters the component may not exist yet, and then
    // only the year and month fields are set.
    if (this.year && this.month) void this.calendarComponent?.viewMonth(this.month, this.year);
  }

  private refreshAfterChange(sync: boolean): void {
    // Until fetchData sets this back to true, doRefresh does nothing.
    this.loaded = false;
    void this.refreshData(sync, false, true);
  }

  private async sync(showErrors: boolean): Promise<void> {
    try {
      const result = await AddonCalendarSync.syncEvents();
      void CoreRefusedWork.showWarnings(result.warnings);
      if (!result.updated) return;
      // The source lets other listeners refresh, while the observer in the constructor skips the
      // event.
      CoreEvents.trigger(constants.ADDON_CALENDAR_MANUAL_SYNCED, { ...result, source: 'index' }, this.siteId);
      // both views still show the events that were waiting, under ids which the sync has replaced
      await Promise.all([this.calendarComponent?.refreshData(true), this.upcomingEventsComponent?.refreshData()]);
    } catch (error) {
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
  }
}

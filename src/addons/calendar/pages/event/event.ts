/*
 * Shows one calendar event, put together from the site's copy and the changes waiting on the
 * device, with actions to delete, restore, edit and add reminders. Loading goes through
 * fetchEvent, which can sync first, then waits for a deletion or restoration in progress, and lets
 * loadEvent build what is displayed. Listeners on CoreEvents load again when the event is edited,
 * gets its id from the site or is changed by a sync. Deleting and restoring run while syncing is
 * blocked for the series, and a completed deletion ends in leaveDeleted, which acts only while the
 * page is visible.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { SafeUrl } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { getSent } from '@/core/classes/arrived';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreConstants } from '@/core/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import {
  CoreRemindersSetReminderMenuComponent,
  type CoreRemindersSetReminderMenuResult,
} from '@/core/features/reminders/components/set-reminder-menu/set-reminder-menu';
import { DEFAULT_NOTIFICATION_TIME_CHANGED, DEFAULT_REMINDER_TIMEBEFORE } from '@/core/features/reminders/constants';
import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { CoreDomUtils, ToastDuration } from '@/core/services/dom-utils';
import { CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { newDay } from '@/core/singletons/new-day';
import { askForDeletion } from '../../classes/ask-for-deletion';
import { addToDeviceCalendar } from '../../classes/device-calendar';
import { AddonCalendarEventsSource, AddonCalendarEventsSwipeItemsManager } from '../../classes/events-source';
import * as constants from '../../constants';
import { AddonCalendar } from '../../services/calendar';
import { AddonCalendarHelper, type AddonCalendarEventReminder } from '../../services/calendar-helper';
import { AddonCalendarOffline } from '../../services/calendar-offline';
import { AddonCalendarSync, forgetEvents } from '../../services/calendar-sync';
import type { AddonCalendarEventToDisplay, AddonCalendarSyncedData } from '../../types';

const SYNC_ID = constants.ADDON_CALENDAR_SYNC_ID;

/** How often the page looks which reminders are past, in milliseconds. */
const CLOCK_INTERVAL = 5000;

/** One event. */
@Component({
  selector: 'page-addon-calendar-event',
  templateUrl: './event.html',
  styleUrl: './event.scss',
  standalone: false,
})
export class AddonCalendarEventPage implements OnInit, OnDestroy {
  /**
   * Negative while the event exists only on the device. It changes during the life of the page
   * when a sync or a save gives the event a new id, so code that awaits should not assume that it
   * stays the same.
   */
  eventId = 0;
  event?: AddonCalendarEventToDisplay;
  eventLoaded = false;
  /**
   * Whether a version of the event is waiting on the device. deleteEvent uses it to decide whether
   * a sync has to be waited for.
   */
  hasOffline = false;
  isOnline = CoreNetwork.isOnline();
  syncIcon: string = CoreConstants.ICON_LOADING;
  readonly canEdit = AddonCalendar.canEditEventsInSite();
  readonly remindersEnabled = CoreReminders.isEnabled();
  reminders: AddonCalendarEventReminder[] = [];
  /** In seconds. */
  currentTime = Math.floor(Date.now() / 1000);
  /** Address of the place on a map. */
  encodedLocation?: SafeUrl;
  /**
   * Exists only if the page was opened with a date for which there is a list to swipe through.
   */
  events?: AddonCalendarEventsSwipeItemsManager;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Whether the event was deleted. Then this page is left, once the user is on it. */
  private isGone = false;
  /**
   * Makes sure that the page goes back once only, though several events may report the same
   * deletion.
   */
  private hasLeft = false;
  /** Ends when the event is no longer being deleted or restored here. */
  private changing?: Promise<void>;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly siteHomeId = CoreSites.getCurrentSiteHomeId();
  private readonly observers: CoreEventObserver[];
  private readonly networkSubscription: Subscription;
  /**
   * Starts with the instance and runs until ngOnDestroy clears it.
   */
  private readonly clock = setInterval(() => {
    this.currentTime = Math.floor(Date.now() / 1000);
  }, CLOCK_INTERVAL);

  /**
   * The listeners are set up before ngOnInit has read the id. They compare with this.eventId at
   * the time of the event, so they stay right when the id changes.
   */
  constructor() {
    const { siteId } = this;
    this.observers = [
      CoreEvents.on(
        constants.ADDON_CALENDAR_EDIT_EVENT_EVENT,
        ({ eventId }) => {
          if (eventId === this.eventId) this.reload(true);
        },
        siteId,
      ),
      CoreEvents.on(
        constants.ADDON_CALENDAR_NEW_EVENT_EVENT,
        ({ eventId, oldEventId }) => {
          // Only a page that shows an unsent event is concerned. It matches -3 saved again as -3
          // by the new id, and -3 saved as 57 by the old id. In both cases it goes on with the id
          // that the event has now.
          if (this.eventId >= 0 || (eventId !== this.eventId && oldEventId !== this.eventId)) return;
          this.eventId = eventId;
          this.reload(true);
        },
        siteId,
      ),
      CoreEvents.on(constants.ADDON_CALENDAR_AUTO_SYNCED, (data) => this.checkSyncResult(false, data), siteId),
      CoreEvents.on(constants.ADDON_CALENDAR_MANUAL_SYNCED, (data) => this.checkSyncResult(true, data), siteId),
      CoreEvents.on(DEFAULT_NOTIFICATION_TIME_CHANGED, () => void this.loadReminders(), siteId),
    ];
    // Loading again formats the time of the event anew for the changed date. No sync is needed for
    // that.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => void this.fetchEvent());
    // Zone.run brings the change into Angular's zone, so that the view is updated.
    this.networkSubscription = CoreNetwork.onChange().subscribe(() =>
      Zone.run(() => {
        this.isOnline = CoreNetwork.isOnline();
      }),
    );
  }

  /** The course, unless the event is for the whole site. */
  get course(): AddonCalendarEventToDisplay['course'] {
    return this.event?.courseid === this.siteHomeId ? undefined : this.event?.course;
  }

  ngOnInit(): void {
    const { route } = this;
    // Without a usable id there is nothing to show, so the page reports it, goes back and loads
    // nothing.
    try {
      this.eventId = CoreNavigator.getRequiredRouteNumberParam('id', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    CoreReminders.clearDue({ component: constants.ADDON_CALENDAR_COMPONENT, instanceId: this.eventId });
    const date = CoreNavigator.getRouteParam('date', { route });
    const source = date ? CoreRoutedItemsManagerSourcesTracker.getSource(AddonCalendarEventsSource, [date]) : null;
    if (source) {
      this.events = new AddonCalendarEventsSwipeItemsManager(source);
      void this.events.start();
    }
    void this.fetchEvent();
  }

  /**
   * The subscription to newDay isn't here, as takeUntilDestroyed ends it. The timer, the listeners
   * and the others have to be stopped by hand.
   */
  ngOnDestroy(): void {
    clearInterval(this.clock);
    this.observers.forEach((observer) => observer.off());
    this.networkSubscription.unsubscribe();
    this.events?.destroy();
  }

  /**
   * Catches up on a deletion that was noticed while another page covered this one.
   */
  ionViewDidEnter(): void {
    if (this.isGone) this.leaveDeleted();
  }

  /**
   * Errors of loadEvent are shown here and not passed on. The sync comes first, because it can
   * change the id under which the event is read.
   */
  async fetchEvent(sync = false, showErrors = false): Promise<void> {
    this.isOnline = CoreNetwork.isOnline();
    // the sync has found the event deleted, and this page has been left
    if (sync && (await this.syncEvents(showErrors))) return;
    // Reading during a deletion or restoration could show a state halfway. The work may also end
    // with the event gone, hence the check that follows.
    await this.changing;
    if (this.isGone) return;
    try {
      await this.loadEvent();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.calendar.errorloadevent', true);
    }
    // Also set after a failure, as doRefresh does nothing while this is false and the user could
    // then not try again.
    this.eventLoaded = true;
    this.syncIcon = CoreConstants.ICON_SYNC;
  }

  /**
   * Does nothing during a load. Otherwise the refresher and the callback are finished even if the
   * refresh fails.
   */
  async doRefresh(refresher?: CoreRefresher, done?: () => void, showErrors = false): Promise<void> {
    if (!this.eventLoaded) return;
    await CoreUtils.ignoreErrors(this.refreshEvent(true, showErrors));
    void refresher?.complete();
    done?.();
  }

  /**
   * Needs the start time of the event, so it has no effect until loadEvent has set the event.
   */
  async loadReminders(): Promise<void> {
    if (this.remindersEnabled && this.event)
      this.reminders = await AddonCalendarHelper.getEventReminders(this.eventId, this.event.timestart);
  }

  async addReminder(event: Event): Promise<void> {
    if (!this.event?.id) return;
    const choice = await CoreDomUtils.openPopover<CoreRemindersSetReminderMenuResult>({
      event,
      component: CoreRemindersSetReminderMenuComponent,
      componentProps: { eventTime: this.event.timestart },
    });
    if (!choice) return;
    // A choice without a time of its own takes the default.
    const { timeBefore: timebefore = DEFAULT_REMINDER_TIMEBEFORE } = choice;
    try {
      await AddonCalendar.addEventReminder(this.event, timebefore);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      // the device could not schedule the notification, so the reminder must not stay in the list
      await CoreReminders.removeReminders({
        component: constants.ADDON_CALENDAR_COMPONENT,
        instanceId: this.eventId,
        timebefore,
      });
    }
    // Runs after success and failure alike, so that the list shows what is really stored.
    await this.loadReminders();
  }

  async deleteReminder(id: number, event: Event): Promise<void> {
    // What encloses the button must not react to the same click.
    event.preventDefault();
    event.stopPropagation();
    // A refused confirmation arrives as a rejection, which promiseWorks turns into false.
    if (!(await CoreUtils.promiseWorks(CoreDomUtils.showDeleteConfirm()))) return;
    await this.during('core.deleting', 'Error deleting reminder', async () => {
      await CoreReminders.removeReminder(id);
      await this.loadReminders();
    });
  }

  /**
   * Deletes in three possible ways: only on the device if the site never got the event, on the
   * site, or marked for later if the deletion couldn't be sent. The id is settled first, as an
   * event that was new when the question was shown may have reached the site since.
   */
  async deleteEvent(): Promise<void> {
    const { event: shown, siteId } = this;
    const choice = shown && (await askForDeletion(shown));
    if (!shown || !choice) return;

    // a sync that only sends other events may take long on a bad line
    const mayBeSent = !this.eventLoaded || this.hasOffline || choice.deleteAll;
    // mayBeSent holds while the page is loading, when a version waits on the device, and when the
    // whole series goes. In other cases the deletion doesn't wait for a sync.
    await this.betweenSyncs('Error deleting event.', async () => {
      // the app may end before the sync does
      if (mayBeSent && shown.id > 0)
        await CoreUtils.ignoreErrors(AddonCalendarOffline.markDeleted(shown.id, shown.name, choice.deleteAll, siteId));
      const synced = mayBeSent ? await AddonCalendarSync.waitForSync(SYNC_ID, siteId) : undefined;
      // the event may also have arrived while the question was shown, or with a sync that has failed after that
      const id = synced?.offlineIdMap[shown.id] ?? this.eventId;
      // Read only if the id has changed, say from -3 to 57. The data stored under 57 then replaces
      // what was shown for -3, including the id used from here on.
      const arrived = id === shown.id ? undefined : await AddonCalendar.getEventFromLocalDb(id, siteId);
      const event = { ...shown, ...arrived };
      // If the event has meanwhile become a series on the site, the whole series goes, since the
      // user was shown it as one event. With an eventcount of 5, `repeated` is 5; for a single
      // event it is 1.
      const deleteAll = choice.deleteAll || !!arrived?.repeatid;
      const repeated = deleteAll ? (event.eventcount ?? 1) : 1;
      // what was sent without an answer may be on the site, and what the site has refused doesn't wait any more
      const waiting = await AddonCalendarOffline.getEvent(event.id, siteId).catch(() => undefined);
      // A negative id doesn't prove that the site lacks the event. If the stored entry says that
      // something was sent, the site is asked to delete it. Without such an entry or mark,
      // removing it from the device is enough.
      const isNew = event.id < 0 && !(waiting && getSent(waiting));
      if (isNew) await AddonCalendarOffline.deleteEvent(event.id, siteId);
      const sent = !isNew && (await AddonCalendar.deleteEvent(event.id, event.name, deleteAll, false, siteId));
      if (sent) {
        // otherwise the next start of the app would take the deleted event from the stored list again
        await CoreUtils.ignoreErrors(AddonCalendar.invalidateEventsList(siteId));
        await CoreUtils.ignoreErrors(
          AddonCalendarHelper.refreshAfterChangeEvent({ ...event, deleted: true }, repeated, siteId),
        );
      }
      // Done only when the event is gone for good. A deletion that still waits can be undone, so
      // what belongs to the event has to stay.
      if (sent || isNew) await forgetEvents([{ ...event, repeated }], siteId);

      // A discarded event is reported without an id, as the site never knew it. The other event
      // says in `sent` whether the deletion is done or still waits.
      if (isNew) CoreEvents.trigger(constants.ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT, {}, siteId);
      else CoreEvents.trigger(constants.ADDON_CALENDAR_DELETED_EVENT_EVENT, { eventId: event.id, sent }, siteId);
      // With the deletion still waiting, the page stays open and marks the event as deleted, so
      // that it can be restored.
      if (sent || isNew) this.leaveDeleted();
      else this.event = { ...event, deleted: true };
    });
  }

  /**
   * Takes back a deletion that was waiting. A sync may have sent it just before, so the event
   * counts as restored only after the sync has ended and the site has been asked.
   */
  async undoDelete(): Promise<void> {
    const { event } = this;
    if (!event) return;
    await this.betweenSyncs('Error undeleting event.', async () => {
      // at once, as the app may end before a sync does
      await AddonCalendarOffline.unmarkDeleted(event.id, this.siteId);
      await AddonCalendarSync.waitForSync(SYNC_ID, this.siteId);
      // Too late to undo: the other pages are told of a completed deletion, and this page is left
      // as after deleting. An event without a count is refreshed as 1.
      if (await this.isDeletedOnSite(event.id)) {
        await CoreUtils.ignoreErrors(
          AddonCalendarHelper.refreshAfterChangeEvent({ ...event, deleted: true }, event.eventcount ?? 1, this.siteId),
        );
        CoreEvents.trigger(
          constants.ADDON_CALENDAR_DELETED_EVENT_EVENT,
          { eventId: event.id, sent: true },
          this.siteId,
        );
        return this.leaveDeleted();
      }
      // Reached if the site still has the event, if it can't be asked, or if the event has a
      // negative id.
      CoreEvents.trigger(constants.ADDON_CALENDAR_UNDELETED_EVENT_EVENT, { eventId: event.id }, this.siteId);
      event.deleted = false;
    });
  }

  /** The deletion may have arrived though the site's answer was lost. Answers false if the site can't be asked. */
  private async isDeletedOnSite(id: number): Promise<boolean> {
    // The site doesn't know negative ids, so there is nothing to ask.
    if (id < 0) return false;
    // Only the code for a gone event counts as deleted. Any other error, such as a lost
    // connection, gives false, so that the event isn't dropped on a mere failure to ask.
    return AddonCalendar.getEventById(id, this.siteId, true).then(
      () => false,
      (error: unknown) => getErrorCode(error) === constants.ADDON_CALENDAR_GONE_CODE,
    );
  }

  /** Adds the event to the calendar of the device. */
  async createEvent(): Promise<void> {
    try {
      // A truthy result needs no message. Otherwise the user is told here that the event was
      // added.
      if (this.event && !(await addToDeviceCalendar(this.event))) {
        await CoreDomUtils.showAlert(undefined, Translate.instant('addon.calendar.eventadded'));
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  openEdit(): void {
    void CoreNavigator.navigateToSitePath(`/calendar/edit/${this.eventId}`);
  }

  /**
   * Builds the event in a local object and puts it into `event` only when it is complete, so the
   * view doesn't show a half-filled one. A stored version alone is enough, as is the site's copy
   * alone.
   */
  private async loadEvent(): Promise<void> {
    const { eventId } = this;
    // A negative id is unknown to the site, so only the stored version is read for it.
    const online = eventId >= 0 ? await AddonCalendar.getEventById(eventId) : undefined;
    const event = online && (await AddonCalendarHelper.formatEventData(online));
    const stored = online
      ? await AddonCalendar.getWaitingVersion(online)
      : await AddonCalendarOffline.getEvent(eventId).catch(() => undefined);
    this.hasOffline = !!stored;
    if (!event && !stored) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModal('Event not found.');
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }
    // The stored version is spread last, so that changes waiting on the device win over the site's
    // values. Fields that it lacks keep those of the site.
    const shown = {
      ...event,
      ...(stored && AddonCalendarHelper.formatOfflineEventData(stored)),
    } as AddonCalendarEventToDisplay;
    const [deleted, format] = await Promise.all([
      AddonCalendarOffline.isEventDeleted(eventId),
      AddonCalendar.getCalendarTimeFormat(),
    ]);
    // The merged object can have a new course id next to the old course's name, which is put right
    // before anything is shown.
    if (stored) await this.nameNewPlace(shown, event?.groupid);
    shown.deleted = deleted;
    shown.formattedtime = await AddonCalendar.formatEventTime(shown, format);
    // The text is decoded first, as HTML entities in it would otherwise end up in the address of
    // the map.
    this.encodedLocation = shown.location
      ? CoreTextUtils.buildAddressURL(CoreTextUtils.decodeHTML(shown.location))
      : undefined;
    this.event = shown;
    // Has to come after the event is set, since loadReminders reads its start time from there. It
    // isn't awaited, so the event can appear before its reminders.
    void this.loadReminders();
  }

  /** Names what was chosen without a connection, as the site's version has the course and the group from before. */
  private async nameNewPlace(event: AddonCalendarEventToDisplay, groupBefore?: number | null): Promise<void> {
    const { courseid, groupid, categoryid } = event;
    // The course is looked up only if it differs from the one the site named. If it can't be
    // found, it becomes undefined, as no name is better than the name of the former course.
    if (event.course?.id !== courseid) {
      const course = courseid ? await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseid, true)) : undefined;
      const viewurl = CoreSites.getRequiredCurrentSite().createSiteUrl('/course/view.php', { id: courseid });
      event.course = course && { ...course, viewurl };
    }
    // Compared with the group of the site's copy: an unchanged group keeps its name. If the course
    // has no such group, or the groups can't be fetched, the name is cleared.
    if (groupid !== groupBefore) {
      const groups = courseid ? await CoreUtils.ignoreErrors(CoreGroups.getUserGroupsInCourse(courseid), []) : [];
      event.groupname = groups.find(({ id }) => id === groupid)?.name;
    }
    // No category is looked up here, so a former one is only removed.
    if (event.category?.id !== categoryid) event.category = undefined;
  }

  /**
   * Marks the page as loading first, which also makes doRefresh ignore requests until the load has
   * ended.
   */
  private reload(sync = false): void {
    this.eventLoaded = false;
    void this.refreshEvent(sync);
  }

  /**
   * The cached answers are invalidated before fetchEvent, which could otherwise show the old
   * version again. Negative ids have no copy from the site to invalidate.
   */
  private async refreshEvent(sync = false, showErrors = false): Promise<void> {
    this.syncIcon = CoreConstants.ICON_LOADING;
    await CoreUtils.allPromisesIgnoringErrors([
      this.eventId > 0 && AddonCalendar.invalidateEvent(this.eventId),
      AddonCalendar.invalidateTimeFormat(),
    ]);
    await this.fetchEvent(sync, showErrors);
  }

  /** Answers whether the event turned out to be deleted. */
  private async syncEvents(showErrors: boolean): Promise<boolean> {
    try {
      const result = await AddonCalendarSync.syncEvents();
      void AddonCalendarSync.showSyncWarnings(SYNC_ID);
      // Tested with the id that the page had during the sync. Only if the event still exists is
      // that id exchanged, for example -3 for 57.
      const isDeleted = result.deleted.includes(this.eventId);
      void CoreRefusedWork.showWarnings(result.warnings);
      if (!isDeleted) this.eventId = result.offlineIdMap[this.eventId] ?? this.eventId;
      // The source marks the sync as this page's own. checkSyncResult receives the event too: it
      // leaves the page if the event was deleted, and otherwise doesn't load a second time.
      if (result.updated)
        CoreEvents.trigger(constants.ADDON_CALENDAR_MANUAL_SYNCED, { ...result, source: 'event' }, this.siteId);
      return isDeleted;
    } catch (error) {
      // A failed sync doesn't stop the load: the page goes on with what it can get. The user sees
      // the error only if it was asked for.
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      return false;
    }
  }

  /** @param isManual Whether a page has asked for the sync. */
  private checkSyncResult(isManual: boolean, { deleted, events, offlineIdMap, source }: AddonCalendarSyncedData): void {
    // Comes before the test of the source, as a deletion found by the page's own sync also has to
    // close it.
    if (deleted.includes(this.eventId)) return this.leaveDeleted();
    // this page has started the sync, and reads the event again by itself
    if (isManual && source === 'event') return;
    const newId = offlineIdMap[this.eventId];
    // Nothing to do if the sync neither gave the event a new id nor lists it among the events it
    // has touched.
    if (!newId && !events.some(({ id }) => id === this.eventId)) return;
    this.eventId = newId || this.eventId;
    // Loads without another sync, as one has just ended.
    this.reload();
  }

  private leaveDeleted(): void {
    // Set even if the page can't be left yet: fetchEvent stops at it, and ionViewDidEnter tries
    // again once the page is visible.
    this.isGone = true;
    // a second step back would close the page below, and the first one the page at which the user is looking
    if (this.hasLeft || !CoreDom.isElementVisible(this.element)) return;
    this.hasLeft = true;
    void CoreDomUtils.showToast('addon.calendar.eventcalendareventdeleted', true, ToastDuration.LONG);
    void CoreNavigator.back();
  }

  /** What a sync is sending would arrive after its deletion, or be deleted though that was undone. */
  private async betweenSyncs(defaultError: string, action: () => Promise<void>): Promise<void> {
    // The events of a series share one key, so that work on one of them also holds back a sync of
    // the others. An event outside a series uses its own id.
    const seriesId = this.event?.repeatid || this.eventId;
    // Kept in a field, so that a fetchEvent started meanwhile can wait for the end of it. The
    // loading dialog and the error message come from `during`, within the block.
    this.changing = CoreSync.whileBlocked(constants.ADDON_CALENDAR_COMPONENT, seriesId, 'delete', this.siteId, () =>
      this.during('core.sending', defaultError, action),
    );
    await this.changing;
  }

  private async during(text: string, defaultError: string, action: () => Promise<void>): Promise<void> {
    await CoreDomUtils.showOperationModals(text, true, action, defaultError);
  }
}

/*
 * Lets the user fill in a calendar event and saves it through AddonCalendar.submitEvent. Opening
 * the page builds an empty form from the route parameters, and fetchData then replaces it with the
 * stored data if there is an id. Input goes straight into `form`, while `originalData` holds a
 * copy from after loading, so that canLeave can tell whether anything would be lost. An event with
 * an id is blocked for syncing while it is open: fetchEvent first waits for a running sync, then
 * sets the block, and saving or destroying the page releases it.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormControl } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreCoursesCategory } from '@/core/features/courses/types';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import { CoreReminders } from '@/core/features/reminders/services/reminders';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroup, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import {
  type AddonCalendarEventForm,
  findMistake,
  formOfEvent,
  formOfOfflineEvent,
  newEventForm,
  toFormData,
} from '../../classes/event-form';
import { AddonCalendarNewReminders } from '../../classes/new-reminders';
import {
  ADDON_CALENDAR_COMPONENT,
  ADDON_CALENDAR_EDIT_EVENT_EVENT,
  ADDON_CALENDAR_NEW_EVENT_EVENT,
  ADDON_CALENDAR_SYNC_ID,
  AddonCalendarDuration,
} from '../../constants';
import { AddonCalendar } from '../../services/calendar';
import { AddonCalendarHelper, type AddonCalendarEventTypeOption } from '../../services/calendar-helper';
import { AddonCalendarOffline } from '../../services/calendar-offline';
import { AddonCalendarSync } from '../../services/calendar-sync';

const NO_DATA = 'Error getting data.';

/**
 * The two fields that the page keeps of a course, so that both sources used by fetchCourses fit in
 * one list.
 */
interface Course {
  id: number;
  fullname: string;
}

/** Where people make and change events. */
@Component({
  selector: 'page-addon-calendar-edit-event',
  templateUrl: './edit-event.html',
  styleUrl: './edit-event.scss',
  standalone: false,
})
export class AddonCalendarEditEventPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild('editEventForm') private formElement?: ElementRef<HTMLFormElement>;

  readonly component = ADDON_CALENDAR_COMPONENT;
  readonly durations = AddonCalendarDuration;
  /** Nothing for a new event. */
  eventId?: number;
  /**
   * 0 stands for no course. The calendar calls get the 0 as it is, but a new form gets undefined
   * instead.
   */
  courseId = 0;
  /**
   * Set in ngOnInit before its first await. fetchEvent later puts another object here, so a
   * reference taken before loading goes stale.
   */
  form!: AddonCalendarEventForm;
  /**
   * Receives the loaded description in fetchEvent. What is submitted is form.description, not the
   * value of this control.
   */
  readonly descriptionControl = new FormControl('', { nonNullable: true });
  eventTypes: AddonCalendarEventTypeOption[] = [];
  categories: CoreCoursesCategory[] = [];
  courses: Course[] = [];
  groups: CoreGroup[] = [];
  loadingGroups = false;
  /** Whether the groups are those of the chosen course. */
  courseGroupSet = false;
  /** The series that the event belongs to, and how many others there are. */
  eventRepeatId?: number;
  /**
   * Leaves out the event itself: a series of 5 gives 4, and 0 means that there is no series or
   * that its size is unknown.
   */
  otherEventsCount = 0;
  /**
   * Undefined for an event that had an id on opening, and where reminders are turned off.
   */
  reminders?: AddonCalendarNewReminders;
  loaded = false;
  /**
   * Set only while there is nothing to show. A refresh that fails after a good load leaves it
   * false.
   */
  error = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly siteId = this.site.getId();
  /**
   * Undefined until the first load has ended, and again after saving.
   */
  private originalData?: AddonCalendarEventForm;
  /**
   * Once set, a refresh no longer reads the event, which would overwrite what the user has typed.
   */
  private gotEventData = false;
  /** Whether the form may have begun with what the site's filters have made of its texts. */
  private isFiltered = false;
  private isDestroyed = false;
  private isSending = false;
  private showAll = false;
  /**
   * The answer of the last successful request, kept so that refreshData knows which lists were in
   * use.
   */
  private types: Record<string, true | undefined> = {};

  /**
   * An id alone doesn't make an event an existing one: negative ids belong to events that are
   * stored on the device only.
   */
  get isNew(): boolean {
    return !this.eventId || this.eventId < 0;
  }

  /**
   * Looks only at whether the required fields are filled, and a name made of spaces counts as
   * empty. The further checks are those of findMistake in submit.
   */
  get isValid(): boolean {
    return !!this.form.name.trim() && !!this.form.timestart && !!this.form.eventtype;
  }

  /**
   * The form has to exist before fetchData runs, as that fills in its event type. The copy is made
   * afterwards, so that neither loaded values nor the default type count as changes by the user.
   */
  async ngOnInit(): Promise<void> {
    const { route } = this;
    const number = (name: string) => CoreNavigator.getRouteNumberParam(name, { route });
    this.eventId = number('eventId') || undefined;
    this.courseId = number('courseId') || 0;
    this.form = newEventForm(number('timestamp'), this.courseId || undefined);
    if (!this.eventId && CoreReminders.isEnabled()) {
      this.reminders = new AddonCalendarNewReminders();
      void this.reminders.addDefault();
    }
    await this.fetchData();
    this.originalData = { ...this.form };
    this.loaded = true;
  }

  /**
   * The flag covers a fetchEvent that is still waiting for a sync: without it, that call would set
   * a block after this point, and nothing would release it.
   */
  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.unblockSync();
  }

  /**
   * Drops the cached answers that fetchData is about to read. After a failed first load `types`
   * may still be empty, and then only the two calendar requests are invalidated.
   */
  async refreshData(refresher: CoreRefresher): Promise<void> {
    const { courseId, types, showAll } = this;
    await CoreUtils.allPromisesIgnoringErrors([
      AddonCalendar.invalidateAccessInformation(courseId),
      AddonCalendar.invalidateAllowedEventTypes(courseId),
      types['category'] && CoreCourses.invalidateCategories(0, true),
      (types['course'] || types['group']) && !showAll && CoreCourses.invalidateUserCourses(),
    ]);
    // Read before fetchData, which sets the flag anew.
    const hadFailed = this.error;
    await this.fetchData();
    // the first load had failed, so only now it is known what the form looked like before the user changed it
    if (hadFailed && !this.error) this.originalData = { ...this.form };
    refresher.complete();
  }

  /** Also called with another type, as an event of a course becomes one of a group in that course. */
  async groupCourseSelected(): Promise<void> {
    const { eventtype, groupcourseid } = this.form;
    if (eventtype !== 'group' || !groupcourseid) return;
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        // The chosen group is cleared only after the new groups have arrived, as it belongs to the
        // course chosen before. If loading fails, the choice stays.
        await this.loadGroups(groupcourseid);
        this.form.groupid = undefined;
      },
      NO_DATA,
    );
  }

  /**
   * An editor may hand back the same text in slightly different markup. When isSameText finds no
   * real difference, the original string is put back, so that the form still equals its copy.
   * Without an original description the text is taken as it comes, and null becomes an empty
   * string.
   */
  onDescriptionChange(text?: string | null): void {
    const before = this.originalData?.description;
    this.form.description = before && isSameText(before, text) ? before : (text ?? '');
  }

  /**
   * Date.parse gives milliseconds and the reminders work in seconds: 1700000000500 becomes
   * 1700000000.
   */
  addReminder(event: Event): void {
    void this.reminders?.ask(event, Math.floor(Date.parse(this.form.timestart) / 1000));
  }

  async submit(): Promise<void> {
    const { form, eventId, eventRepeatId, otherEventsCount } = this;
    const mistake = findMistake(form);
    // a second tap may come before the dialog that blocks the screen
    if (this.isSending) return;
    if (mistake) return void CoreDomUtils.showErrorModal(mistake, true);

    // Nothing is awaited between the test above and this line, so two taps can't both get through.
    this.isSending = true;
    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const { sent, event } = await AddonCalendar.submitEvent(eventId, toFormData(form, eventRepeatId), {
        reminders: this.reminders?.entries,
        forceOffline: this.isFiltered, // the sync that follows sends what was written
      });
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, sent, this.siteId);
      if (sent) {
        // The number of events touched by the change. A new event repeated "10" times gives 10,
        // editing a whole series with 4 others gives 4 + 1 = 5, and otherwise it is 1.
        const ofSeries = form.repeateditall && otherEventsCount ? otherEventsCount + 1 : 1;
        // The event has been saved by now, so a failed refresh must not be reported as a failed
        // save.
        await CoreUtils.ignoreErrors(
          AddonCalendarHelper.refreshAfterChangeEvent(event, form.repeat ? Number(form.repeats) : ofSeries),
        );
      }
      this.returnToList(event.id);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error sending data.');
    } finally {
      // Also runs after an error, so that the user can try again with the form as it was.
      this.isSending = false;
      await loading.dismiss();
    }
  }

  /** Asked before the page is left. */
  async canLeave(): Promise<boolean> {
    // Both sides are passed as copies, so the comparison can't alter the form on the screen.
    if (AddonCalendarHelper.hasEventDataChanged({ ...this.form }, this.originalData && { ...this.originalData })) {
      // The answer isn't read, so only a rejection here keeps the user on the page.
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    }
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  /**
   * Serves both the first load and a refresh. It doesn't pass errors on: callers look at `error`
   * afterwards.
   */
  private async fetchData(): Promise<void> {
    try {
      // The allowed types are essential, so their failure ends the load. Without the access
      // information the page goes on as if the user couldn't manage entries, which limits the
      // courses to the user's own.
      const [types, { canmanageentries }] = await Promise.all([
        AddonCalendar.getAllowedEventTypes(this.courseId),
        AddonCalendar.getAccessInformation(this.courseId).catch(() => ({ canmanageentries: false })),
      ]);
      const eventTypes = AddonCalendarHelper.getEventTypeOptions((this.types = types));
      if (!eventTypes.length) throw new CoreError(Translate.instant('addon.calendar.nopermissiontoupdatecalendar'));

      this.showAll = CoreUtils.isTrueOrOne(this.site.getStoredConfig('calendar_adminseesall')) && !!canmanageentries;
      // The lists depend on the allowed types, hence this second round. Entries that are false or
      // undefined go through Promise.all without effect.
      await Promise.all([
        this.eventId && !this.gotEventData && this.fetchEvent(this.eventId),
        types['category'] && this.fetchCategories(),
        (types['course'] || types['group']) && this.fetchCourses(),
      ]);
      // Has to follow the requests, as fetchEvent replaces the form. A type that was loaded or
      // chosen is kept. Otherwise it is 'course' where allowed, or else the first option.
      this.form.eventtype ||= types['course'] ? 'course' : eventTypes[0].value;
      // Filled only when all has loaded, because the catch block takes an empty list to mean that
      // no load has succeeded yet.
      this.eventTypes = eventTypes;
      this.error = false;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, NO_DATA);
      // a form that is on the screen stays, with what the user has written in it
      this.error = !this.eventTypes.length;
    }
  }

  private async fetchEvent(id: number): Promise<void> {
    // The event may have been sent since the page was opened. If the sync maps -3 to 57, the page
    // goes on with 57, as -3 no longer leads to it.
    const synced = await AddonCalendarSync.waitForSync(ADDON_CALENDAR_SYNC_ID, this.siteId);
    const eventId = (this.eventId = synced?.offlineIdMap[id] ?? id);
    // otherwise a sync could send the stored version of the event while the user is changing it
    if (!this.isDestroyed) CoreSync.blockOperation(ADDON_CALENDAR_COMPONENT, eventId);

    // this also stores it: when it is saved, the device compares it with what waits
    const shown = eventId > 0 ? await AddonCalendar.getEventById(eventId) : undefined;
    // The written version is preferred for editing. If it can't be had, the shown one serves, and
    // the comparison with `shown` below notices that.
    const event = shown && (await AddonCalendar.getWrittenEvent(eventId).catch(() => shown));
    // For an event of the site this asks for changes that still wait on the device. For a negative
    // id the stored entry is the only source.
    const stored = event
      ? await AddonCalendar.getWaitingVersion(event)
      : await AddonCalendarOffline.getEvent(eventId).catch(() => undefined);
    if (!stored && !event) throw new CoreError(Translate.instant('addon.calendar.errorloadevent'));
    this.eventRepeatId = event?.repeatid || undefined;
    this.otherEventsCount = this.eventRepeatId && event?.eventcount ? event.eventcount - 1 : 0;
    // Comes after the check above, so that a refresh tries again when the event couldn't be
    // loaded.
    this.gotEventData = true;
    // True for an event of the site if a waiting version is used or if the written version
    // couldn't be fetched. An event that exists only on the device gives false. submit turns this
    // into forceOffline.
    this.isFiltered = !!event && (!!stored || event === shown);

    // The waiting version goes first, as it holds changes that the site doesn't have yet.
    if (stored) this.form = formOfOfflineEvent(stored);
    else if (event) this.form = formOfEvent(event);
    this.descriptionControl.setValue(this.form.description);
    // Calls loadGroups directly, because groupCourseSelected would clear the group that the event
    // already has.
    if (this.form.eventtype === 'group' && this.form.groupcourseid) await this.loadGroups(this.form.groupcourseid);
  }

  private async fetchCategories(): Promise<void> {
    this.categories = await CoreCourses.getCategories(0, true);
  }

  private async fetchCourses(): Promise<void> {
    // With showAll the list covers the courses of the site, and the site home is then taken out,
    // as it isn't a course to choose here.
    const all: Course[] = this.showAll ? await CoreCourses.getCoursesByField() : await CoreCourses.getUserCourses();
    const courses = await Promise.all(
      all
        .filter(({ id }) => !this.showAll || id !== this.site.getSiteHomeId())
        .map(async ({ id, fullname }) => {
          // A name that can't be formatted is shown as it came, so that one failure doesn't cost
          // the whole list.
          const formatted = await CoreFilterHelper.getFiltersAndFormatText(fullname, 'course', id).catch(
            () => undefined,
          );
          return { id, fullname: formatted?.text ?? fullname };
        }),
    );
    this.courses = courses.sort((a, b) => a.fullname.toLowerCase().localeCompare(b.fullname.toLowerCase()));
  }

  /**
   * Errors go on to the caller, and courseGroupSet then keeps its former value.
   */
  private async loadGroups(courseId: number): Promise<void> {
    this.loadingGroups = true;
    try {
      this.groups = await CoreGroups.getUserGroupsInCourse(courseId);
      this.courseGroupSet = true;
    } finally {
      this.loadingGroups = false;
    }
  }

  /**
   * The parameter is the id after saving, oldEventId the one the page worked with. Editing 57
   * triggers the edit event. A new event, or one stored as -3, triggers the new event with both
   * ids, so that a page still showing -3 can follow.
   */
  private returnToList(eventId: number): void {
    const { eventId: oldEventId, siteId } = this;
    // Released before the events are triggered, since a listener may start a sync at once, as the
    // page of the event does.
    this.unblockSync();
    if (oldEventId && oldEventId > 0)
      CoreEvents.trigger(ADDON_CALENDAR_EDIT_EVENT_EVENT, { eventId: oldEventId }, siteId);
    else CoreEvents.trigger(ADDON_CALENDAR_NEW_EVENT_EVENT, { eventId, oldEventId }, siteId);
    // Cleared before navigating, so that canLeave has no earlier state to compare the saved form
    // with.
    this.originalData = undefined;
    void CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  /**
   * Runs both after saving and on destruction. A new event without an id was never blocked, so
   * there is nothing to release.
   */
  private unblockSync(): void {
    if (this.eventId) CoreSync.unblockOperation(ADDON_CALENDAR_COMPONENT, this.eventId);
  }
}

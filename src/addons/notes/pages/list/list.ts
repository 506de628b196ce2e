/*
 * Shows the notes of one publish state at a time and lets the user add, delete and restore them.
 * Route parameters, a change of type, a pull to refresh and a finished background sync all end in
 * fetchNotes, which optionally syncs first, then reads the notes and fills the fields for the
 * template. Several loads can overlap, so each takes a number from lastLoad, and a load that is no
 * longer the newest leaves the page untouched. Changes are written to the device or the site
 * before the list is refreshed, because the refresh itself sends what is waiting.
 */
import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import { CoreAnimations } from '@/core/classes/animations';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreConstants } from '@/core/constants';
import { CoreUser, type CoreUserProfile } from '@/core/features/user/services/user';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils, ToastDuration } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { AddonNotesAddComponent, type AddonNotesAddModalReturn } from '../../components/add/add';
import { ADDON_NOTES_AUTO_SYNCED } from '../../constants';
import { AddonNotes, type AddonNotesNote, type AddonNotesPublishState } from '../../services/notes';
import { AddonNotesOffline } from '../../services/notes-offline';
import { AddonNotesSync } from '../../services/notes-sync';
import { logAdding, logDeleting, logListViewed } from './analytics';

/** The notes of a course, or those about one person in it. */
@Component({
  selector: 'page-addon-notes-list-page',
  templateUrl: './list.html',
  styleUrl: './list.scss',
  animations: [CoreAnimations.SLIDE_IN_OUT],
  standalone: false,
})
export class AddonNotesListPage implements OnInit, OnDestroy {
  courseId!: number;
  /** Absent when the notes about everybody are shown. */
  userId?: number;
  type: AddonNotesPublishState = 'course';
  notes: AddonNotesNote[] = [];
  user?: CoreUserProfile;
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** Whether some of the notes or deletions are only on the device. */
  hasOffline = false;
  notesLoaded = false;
  /** Whether there is no list, because it could not be loaded. */
  loadFailed = false;
  showDelete = false;
  canDeleteNotes = false;
  refreshIcon = CoreConstants.ICON_LOADING;
  syncIcon = CoreConstants.ICON_LOADING;

  @ViewChild(IonContent) private content?: IonContent;

  private readonly route = inject(ActivatedRoute);
  private syncObserver?: CoreEventObserver;
  private paramsSubscription?: Subscription;
  /** Number of the newest load. Older loads that end later are ignored. */
  private lastLoad = 0;

  /**
   * Reads courseId and userId when it is called, not when the page is built, so it must not run
   * before ngOnInit has set them. fetchNotes calls it after a load has succeeded.
   */
  private readonly logView = CoreTime.once(async () => {
    // if the site can't be told, the page works all the same
    await CoreUtils.ignoreErrors(AddonNotes.logView(this.courseId, this.userId));
    logListViewed(this.courseId, this.userId);
  });

  ngOnInit(): void {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.userId = CoreNavigator.getRouteNumberParam('userId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      // Leaves before anything is subscribed, which is why ngOnDestroy treats both subscriptions
      // as optional.
      return;
    }

    this.syncObserver = CoreEvents.on(
      ADDON_NOTES_AUTO_SYNCED,
      ({ courseId }) => {
        // The event is raised for any course of the site that was synced. The reload below doesn't
        // ask for a sync, since one has just ended.
        if (courseId !== this.courseId) return;
        this.showLoading();
        void this.content?.scrollToTop();
        void this.fetchNotes();
      },
      CoreSites.getCurrentSiteId(),
    );
    // When the user opens the notes about another person, this page stays and only its parameters change.
    this.paramsSubscription = CoreNavigator.watchParams(route)
      .pipe(skip(1))
      .subscribe((params) => {
        // A missing courseId keeps the present course, but a missing userId means the notes about
        // everybody.
        const courseId = CoreNavigator.getRouteNumberParam('courseId', { params }) ?? this.courseId;
        const userId = CoreNavigator.getRouteNumberParam('userId', { params });
        if (courseId === this.courseId && userId === this.userId) return;
        // The former person's profile must go at once, or it would stand above the new list until
        // the load ends.
        Object.assign(this, { courseId, userId, user: undefined });
        this.setType('course');
        void this.fetchNotes(true);
      });
    void this.fetchNotes(true);
  }

  ngOnDestroy(): void {
    this.syncObserver?.off();
    this.paramsSubscription?.unsubscribe();
    // Makes a load that is still running outdated, so it neither changes the page nor shows an
    // error after the user has left.
    this.lastLoad++;
  }

  /** Whether the user may delete a note. That includes notes that the site doesn't have yet. */
  canDelete({ deleted, usermodified }: AddonNotesNote): boolean {
    // Personal notes can be deleted only by the user who last modified them. For the other types
    // it is enough that the note isn't deleted already.
    return !deleted && (this.type !== 'personal' || usermodified === this.currentUserId);
  }

  async refreshNotes(showErrors: boolean, refresher?: CoreRefresher): Promise<void> {
    this.refreshIcon = this.syncIcon = CoreConstants.ICON_LOADING;
    // Must come before the fetch, so that the fetch doesn't rely on what was stored earlier. If it
    // fails, the list is loaded all the same.
    await CoreUtils.ignoreErrors(AddonNotes.invalidateNotes(this.courseId, this.userId));
    await this.fetchNotes(true, showErrors);
    void refresher?.complete();
  }

  async typeChanged(type: AddonNotesPublishState): Promise<void> {
    if (type === this.type) return;
    this.setType(type);
    await this.fetchNotes(true);
  }

  async addNote(event: Event): Promise<void> {
    stop(event);
    // Taken before the dialog opens, so the log and the dialog agree even if the parameters change
    // meanwhile.
    const { userId, courseId, type } = this;
    logAdding(courseId, type, userId);

    const result = await CoreDomUtils.openModal<AddonNotesAddModalReturn>({
      component: AddonNotesAddComponent,
      componentProps: { userId, courseId, type },
    });
    if (!result?.type) return;
    if (!result.sent) return this.typeChanged(result.type);
    if (result.type !== this.type) this.setType(result.type);
    await this.refreshNotes(false);
  }

  async deleteNote(event: Event, note: AddonNotesNote): Promise<void> {
    stop(event);
    // A note that the site doesn't have yet has no id, so there is no deletion address to report.
    if (note.id) logDeleting(note.id);
    // The confirmation rejects when the user cancels, and that ends the deletion without a
    // message.
    if (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('addon.notes.deleteconfirm'))) return;

    try {
      await AddonNotes.deleteNote(note, this.courseId);
      this.showDelete = false;
      // This also syncs, so a deletion that was only stored on the device is tried on the site
      // right away.
      await this.refreshNotes(false);
      void CoreDomUtils.showToast('addon.notes.eventnotedeleted', true, ToastDuration.LONG);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Delete note failed.');
    }
  }

  /**
   * There are two kinds of deletion to take back. For a note with an id, the waiting deletion is
   * removed; for one without, the mark on the unsent note is cleared. Either must be done before
   * the refresh, whose sync would otherwise carry the deletion out.
   */
  async undoDeleteNote(event: Event, note: AddonNotesNote): Promise<void> {
    stop(event);
    if (note.id) await AddonNotesOffline.undoDeleteNote(note.id);
    else await CoreUtils.ignoreErrors(AddonNotesOffline.setDeleted(note, false)); // the list tells if it is gone
    await this.refreshNotes(false);
  }

  toggleDelete(): void {
    this.showDelete = !this.showDelete;
  }

  private setType(type: AddonNotesPublishState): void {
    this.type = type;
    // if the notes of the new type can't be loaded, the old ones must not be shown in their place
    this.notes = [];
    this.showLoading();
  }

  private showLoading(): void {
    this.notesLoaded = false;
    this.refreshIcon = this.syncIcon = CoreConstants.ICON_LOADING;
  }

  private async fetchNotes(sync = false, showErrors = false): Promise<void> {
    // Kept for the whole load, so that all requests below concern the same course and person even
    // if the parameters change between them.
    const { courseId, userId } = this;
    // For example, load 1 is waiting when the user picks another type and load 2 starts. When load
    // 1 ends, 1 differs from lastLoad 2 and its result is dropped.
    const load = ++this.lastLoad;
    try {
      // Comes before the notes are read, so that the list shows the state after sending.
      if (sync) await this.syncNotes(showErrors);
      void AddonNotesSync.showSyncWarnings(courseId);
      // The answer holds one list for each state, under keys such as coursenotes for the type
      // course. A missing list counts as empty.
      const notes = (await AddonNotes.getNotes(courseId, userId))[`${this.type}notes`] ?? [];
      await AddonNotes.setOfflineDeletedNotes(notes, courseId);
      const user = userId ? await CoreUser.getProfile(userId, courseId, true) : undefined;
      if (!userId) await AddonNotes.getNotesUserData(notes);
      // Checked after the last wait. From here to the end nothing waits, so the fields change
      // together.
      if (load !== this.lastLoad) return;

      this.notes = notes;
      this.user = user;
      this.hasOffline = notes.some(({ offline, deleted }) => offline || deleted);
      this.loadFailed = false;
      this.logView();
    } catch (error) {
      if (load !== this.lastLoad) return;
      // Notes from an earlier load stay on the page and only the error is shown. After setType the
      // list is empty, so a failure then means that there is no list.
      this.loadFailed = !this.notes.length;
      void CoreDomUtils.showErrorModal(error);
    }

    // Runs after a failure too, for the notes that were kept. It follows the rule of canDelete,
    // but also counts notes already marked as deleted.
    this.canDeleteNotes = this.notes.some(
      ({ usermodified }) => this.type !== 'personal' || usermodified === this.currentUserId,
    );
    this.notesLoaded = true;
    this.refreshIcon = CoreConstants.ICON_REFRESH;
    this.syncIcon = CoreConstants.ICON_SYNC;
  }

  /**
   * Never rejects because of a failed sync, so the notes can still be loaded without it. The error
   * is shown only when the caller asks for that.
   */
  private async syncNotes(showErrors: boolean): Promise<void> {
    try {
      void CoreRefusedWork.showWarnings((await AddonNotesSync.syncNotes(this.courseId)).warnings);
    } catch (error) {
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
  }
}

/** Keeps a tap on a button from also counting as a tap on the row. */
function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/*
 * Shows one glossary entry and lets the user refresh, edit or delete it. The slug in the route
 * decides the kind: it yields either the id of an entry on the site or the creation time of one on
 * the device, and loadEntry follows the matching path. Both paths go through loadGlossary, which
 * fetches the glossary once and derives the display settings from it. After the first load, events
 * keep the page up to date: an update loads the entry again, while the deletion of a waiting entry
 * only takes the buttons away.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import type { CoreUserAvatarData } from '@/core/components/user-avatar/types';
import { CoreCommentsCommentsComponent } from '@/core/features/comments/components/comments/comments';
import { CoreComments } from '@/core/features/comments/services/comments';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import type { FileEntry } from '@/core/services/file';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { AddonModGlossaryEntriesSource } from '../../classes/entries-source';
import { AddonModGlossaryEntryEntriesSwipeManager } from '../../classes/entries-swipe-manager';
import { parseEntrySlug } from '../../classes/entry-slug';
import {
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_ENTRY_DELETED,
  ADDON_MOD_GLOSSARY_ENTRY_UPDATED,
  type AddonModGlossaryEntryEventData,
} from '../../constants';
import { AddonModGlossary } from '../../services/glossary';
import { AddonModGlossaryHelper } from '../../services/glossary-helper';
import { AddonModGlossaryOffline, type AddonModGlossaryOfflineEntry } from '../../services/glossary-offline';
import { AddonModGlossarySync } from '../../services/glossary-sync';
import type { AddonModGlossaryEntry, AddonModGlossaryRecord } from '../../types';

const FORMATS_WITH_AUTHOR = ['fullwithauthor', 'encyclopedia'];
/**
 * Contains the list above, so a format that shows the author shows the date as well.
 */
const FORMATS_WITH_DATE = [...FORMATS_WITH_AUTHOR, 'fullwithoutauthor'];

/** An entry of a glossary: one of the site, or one that waits on the device. */
@Component({
  selector: 'page-addon-mod-glossary-entry',
  templateUrl: './entry.html',
  styleUrl: './entry.scss',
  standalone: false,
})
export class AddonModGlossaryEntryPage implements OnInit, OnDestroy {
  /**
   * Undefined as long as the template shows no comments, hence the optional call in doRefresh.
   */
  @ViewChild(CoreCommentsCommentsComponent) comments?: CoreCommentsCommentsComponent;

  readonly component = ADDON_MOD_GLOSSARY_COMPONENT;
  /** Id of the course module, once the glossary is known. */
  componentId?: number;
  courseId = 0;
  cmId = 0;
  /**
   * Kept across refreshes. Until it is set, events about entries are not matched and nothing can
   * be deleted.
   */
  glossary?: AddonModGlossaryRecord;
  onlineEntry?: AddonModGlossaryEntry;
  ratingInfo?: CoreRatingInfo;
  /**
   * Its concept is escaped for display, so it can't be used to find the stored files.
   */
  offlineEntry?: AddonModGlossaryOfflineEntry;
  offlineEntryFiles?: FileEntry[];
  /** Who has written it. */
  author?: CoreUserAvatarData;
  /**
   * Whether the entry no longer waits on the device: it was sent while the user was reading, and has become an entry of
   * the site.
   */
  isOfflineEntryGone = false;
  entries?: AddonModGlossaryEntryEntriesSwipeManager;
  loaded = false;
  showAuthor = false;
  showDate = false;
  tagsEnabled = false;
  commentsEnabled = false;
  canEdit = false;
  canDelete = false;

  /**
   * Stays 0 for an entry that waits on the device, which loadEntry and doRefresh take as "not on
   * the site".
   */
  private entryId = 0;
  /** Of an entry that waits, in milliseconds. */
  private timeCreated = 0;
  /**
   * Keeps loadEntry from showing an error to a user who has already left the page.
   */
  private isDestroyed = false;
  private observers: CoreEventObserver[] = [];
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Optional, as the page can also be opened outside a split view.
   */
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  /**
   * Wrapped in once because each refresh passes through loadOnlineEntry again, and should not
   * count as another view.
   */
  private readonly logView = CoreTime.once(async () => {
    if (!this.onlineEntry || !this.glossary || !this.componentId) return;
    const { id } = this.onlineEntry;
    await CoreUtils.ignoreErrors(AddonModGlossary.logEntryView(id, this.componentId));
    await this.analyticsLogEvent('mod_glossary_get_entry_by_id', `/mod/glossary/showentry.php?eid=${id}`);
  });

  /**
   * At most one of the two is set, as loadEntry takes only one path and the slug is read only
   * once.
   */
  get entry(): AddonModGlossaryEntry | AddonModGlossaryOfflineEntry | undefined {
    return this.onlineEntry ?? this.offlineEntry;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      // For the slug new-5000, timeCreated is 5000 and loadEntry looks on the device.
      ({ entryId: this.entryId, timeCreated: this.timeCreated } = parseEntrySlug(
        CoreNavigator.getRequiredRouteParam('entrySlug', { route }),
      ));
      this.tagsEnabled = CoreTag.areTagsAvailableInSite();
      this.commentsEnabled = !CoreComments.areCommentsDisabledInSite();

      const { glossaryPathPrefix = '' } = route.snapshot.data as { glossaryPathPrefix?: string };
      // The course, the module and the path prefix identify the source, so that an existing one
      // for the same list can be reused.
      this.entries = new AddonModGlossaryEntryEntriesSwipeManager(
        CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModGlossaryEntriesSource, [
          this.courseId,
          this.cmId,
          glossaryPathPrefix,
        ]),
      );
      await this.entries.start();
    } catch (error) {
      // Without valid parameters or the list there is nothing to show. The page is left before any
      // observer is registered.
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }
    // Compares with what is on the page when the event arrives, not when the observers were
    // registered. An entry of the site is matched by id, a waiting one by creation time. The check
    // for a missing timecreated matters: without it, undefined would equal undefined while no
    // waiting entry is loaded.
    const isShown = ({ glossaryId, entryId, timecreated }: AddonModGlossaryEntryEventData): boolean =>
      glossaryId === this.glossary?.id &&
      (this.onlineEntry
        ? entryId === this.onlineEntry.id
        : !!timecreated && timecreated === this.offlineEntry?.timecreated);
    this.observers = [
      CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_UPDATED, (data) => {
        if (isShown(data)) void this.doRefresh();
      }),
      CoreEvents.on(ADDON_MOD_GLOSSARY_ENTRY_DELETED, (data) => {
        // The entry itself is left in place, so the user can go on reading. Only waiting entries
        // are handled here.
        if (!this.onlineEntry && isShown(data))
          Object.assign(this, { isOfflineEntryGone: true, canEdit: false, canDelete: false });
      }),
    ];
    await this.loadEntry();
    // Reached after a failure, too, as loadEntry handles its own errors.
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
    this.entries?.destroy();
  }

  async doRefresh(refresher?: CoreRefresher | null): Promise<void> {
    // Not awaited: the comments refresh on their own and can't hold up or fail the entry.
    void CoreUtils.ignoreErrors(this.comments?.doRefresh());
    // Has to come before loading, which might otherwise get the stored copy again. A waiting entry
    // has nothing to invalidate.
    if (this.entryId) await CoreUtils.ignoreErrors(AddonModGlossary.invalidateEntry(this.entryId));
    await this.loadEntry();
    await refresher?.complete();
  }

  async editEntry(): Promise<void> {
    await CoreNavigator.navigate('./edit', { params: { courseId: this.courseId, cmId: this.cmId } });
  }

  async deleteEntry(): Promise<void> {
    // Taken before the confirmation, so that what is deleted is what the user was asked about,
    // even if an event changes the page meanwhile.
    const { glossary, onlineEntry, offlineEntry } = this;
    // Matters only for an entry of the site, as analyticsLogEvent ignores the call without one.
    const url = `/mod/glossary/deleteentry.php?id=${glossary?.id}&mode=delete&entry=${onlineEntry?.id}`;
    void this.analyticsLogEvent('mod_glossary_delete_entry', url);
    const confirmation = CoreDomUtils.showConfirm(Translate.instant('addon.mod_glossary.areyousuredelete'));
    // A rejected confirmation means that the user has cancelled.
    if ((await CoreUtils.promiseFails(confirmation)) || !glossary) return;

    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        if (onlineEntry) {
          // Not wrapped in ignoreErrors: if this fails, the entry isn't deleted and the user sees
          // the error.
          await AddonModGlossarySync.clearDoubts(glossary.id);
          await AddonModGlossary.deleteEntry(glossary.id, onlineEntry.id);
        }
        // If this rejects, neither the message about the deletion nor the way back below is
        // reached.
        if (offlineEntry) await this.deleteFromDevice(glossary.id, offlineEntry.timecreated);
        void CoreDomUtils.showToast('addon.mod_glossary.entrydeleted', true, ToastDuration.LONG);
        // With the entry open beside the list, going back means returning to the list. Otherwise
        // it is an ordinary step back.
        await CoreNavigator.backFrom(this.route, this.destroyRef, async () =>
          this.splitView?.outletActivated ? this.entries?.goToList() : CoreNavigator.back(),
        );
      },
      'addon.mod_glossary.errordeleting',
    );
  }

  /** The site has taken a rating. */
  async ratingUpdated(): Promise<void> {
    if (!this.onlineEntry) return;
    // The stored copy still has the old rating, so the next load must not rely on it.
    await CoreUtils.ignoreErrors(AddonModGlossary.invalidateEntry(this.onlineEntry.id));
  }

  private async loadEntry(): Promise<void> {
    try {
      if (this.entryId) await this.loadOnlineEntry(this.entryId);
      else if (this.timeCreated) await this.loadOfflineEntry(this.timeCreated);
    } catch (error) {
      if (!this.isDestroyed)
        void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_glossary.errorloadingentry', true);
    }
  }

  private async loadOnlineEntry(entryId: number): Promise<void> {
    // None of the three needs the result of another, so they run together. If one fails, nothing
    // on the page changes.
    const [{ entry, ratinginfo, permissions }, canDeleteEntries, canUpdateEntries] = await Promise.all([
      AddonModGlossary.getEntry(entryId, { cmId: this.cmId }),
      AddonModGlossary.canDeleteEntries(),
      AddonModGlossary.canUpdateEntries(),
    ]);
    // The entry of a site carries the details of its author itself.
    this.onlineEntry = this.author = entry;
    this.ratingInfo = ratinginfo;
    // Needs a connection, a site that supports it and the permission for this entry. The
    // connection is checked only here, so a change shows after the next load.
    this.canDelete = CoreNetwork.isOnline() && canDeleteEntries && !!permissions?.candelete;
    this.canEdit = CoreNetwork.isOnline() && canUpdateEntries && !!permissions?.canupdate;
    // Has to be done before logView, which does nothing without the glossary and its module id.
    await this.loadGlossary();
    void this.logView();
  }

  private async loadOfflineEntry(timeCreated: number): Promise<void> {
    // Comes first, as waiting entries are looked up by the id of the glossary.
    const glossary = await this.loadGlossary();
    const entry = await AddonModGlossaryOffline.getOfflineEntry(glossary.id, timeCreated);
    this.offlineEntryFiles = entry.attachments?.offline
      ? await AddonModGlossaryHelper.getStoredFiles(glossary.id, entry.concept, timeCreated)
      : undefined;
    // sites send concepts as HTML, so this one has to be HTML as well
    this.offlineEntry = { ...entry, concept: CoreTextUtils.escapeHTML(entry.concept) };
    // The stored entry has just the id of its author. Name and picture come from the logged-in
    // user, and stay undefined if the site has no info.
    const { fullname, userpictureurl } = CoreSites.getRequiredCurrentSite().getInfo() ?? {};
    this.author = { userid: entry.userid, fullname, userpictureurl };
    // No site has to be asked about permissions, as the entry is only on the device.
    this.canDelete = this.canEdit = true;
  }

  private async loadGlossary(): Promise<AddonModGlossaryRecord> {
    // Fetched on the first call only. Later refreshes use the same record.
    this.glossary ??= await AddonModGlossary.getGlossary(this.courseId, this.cmId);
    const {
      glossary,
      glossary: { coursemodule, displayformat },
    } = this;
    this.componentId = coursemodule;
    // For example, encyclopedia shows author and date, fullwithoutauthor the date alone, and a
    // format in neither list shows none of them.
    this.showAuthor = FORMATS_WITH_AUTHOR.includes(displayformat);
    this.showDate = FORMATS_WITH_DATE.includes(displayformat);
    return glossary;
  }

  private async deleteFromDevice(glossaryId: number, timeCreated: number): Promise<void> {
    // A running sync may be sending this very entry, so its outcome has to be known before
    // anything is deleted.
    await AddonModGlossarySync.waitForSync(AddonModGlossarySync.getGlossarySyncId(glossaryId));
    // rejects if the sync has just sent the entry: then it is on the site, and must not be reported as deleted
    const entry = await AddonModGlossaryOffline.getOfflineEntry(glossaryId, timeCreated);
    // An entry that was sent without an answer may be on the site. Its row is kept and marked, so
    // that a later sync can delete it there, too. One that was never sent can simply go.
    if (entry.sent) await AddonModGlossaryOffline.markAsDeleted(entry);
    else await AddonModGlossaryOffline.deleteOfflineEntry(glossaryId, timeCreated);
    // Uses the concept as stored, not the escaped one on the page, since the folder is named after
    // it.
    await AddonModGlossaryHelper.deleteStoredFiles(glossaryId, entry.concept, timeCreated);
    // The deletion is already done or noted by now, so a failure here must not be reported as a
    // failed deletion.
    await CoreUtils.ignoreErrors(AddonModGlossarySync.clearDoubts(glossaryId));
  }

  private async analyticsLogEvent(ws: string, url: string): Promise<void> {
    // Entries on the device have no id that could be logged, so they are left out.
    if (!this.onlineEntry || !this.glossary) return;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: this.onlineEntry.concept,
      url,
      data: { id: this.onlineEntry.id, glossaryid: this.glossary.id, category: 'glossary' },
    });
  }
}

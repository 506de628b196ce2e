/*
 * Writes a new discussion, or edits one that waits on the device, and sends it or leaves it
 * waiting. `timeCreated` tells the two apart: 0 is a new one, while any other value identifies the
 * stored record. fetchDiscussionData loads the groups before the stored text, because the text's
 * group is chosen from them. While a stored discussion is open, syncs of its forum are blocked,
 * and unblockSync has to lift that on every way out. add and discard both end in
 * returnToDiscussions, which closes the page or, beside a split view, empties the form for another
 * discussion.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormControl } from '@angular/forms';
import { ActivatedRoute, type ActivatedRouteSnapshot } from '@angular/router';
import { beginSending, getSent, joinSent, type Sent } from '@/core/classes/arrived';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { type CoreGroup, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { CoreTime } from '@/core/singletons/time';
import { AddonModForumDiscussionsSource, AddonModForumDiscussionsSwipeManager } from '../../classes/discussions-source';
import { bringUpToDate, findArrivedDiscussions, toVersion } from '../../classes/has-arrived';
import { getPostingGroups } from '../../classes/posting-groups';
import {
  ADDON_MOD_FORUM_ALL_GROUPS,
  ADDON_MOD_FORUM_ALL_PARTICIPANTS,
  ADDON_MOD_FORUM_AUTO_SYNCED,
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT,
} from '../../constants';
import { AddonModForum } from '../../services/forum';
import { AddonModForumHelper } from '../../services/forum-helper';
import { AddonModForumOffline } from '../../services/forum-offline';
import { AddonModForumSync } from '../../services/forum-sync';
import type {
  AddonModForumAccessRecord,
  AddonModForumOriginalData,
  AddonModForumPostVersion,
  AddonModForumRecord,
} from '../../types';

/**
 * A function, so that each page gets its own object and its own `files` array to change.
 */
const emptyDiscussion = () => ({
  subject: '',
  message: null as string | null,
  postToAllGroups: false,
  groupId: 0,
  subscribe: true,
  pin: false,
  files: [] as CoreFileEntry[],
});

/** The form of a new discussion, or of one that waits on the device. */
@Component({
  selector: 'page-addon-mod-forum-new-discussion',
  templateUrl: './new-discussion.html',
  styleUrl: './new-discussion.scss',
  standalone: false,
})
export class AddonModForumNewDiscussionPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild('newDiscFormEl') private formElement?: ElementRef<HTMLFormElement>;

  readonly component = ADDON_MOD_FORUM_COMPONENT;
  /**
   * Holds the text for the editor beside `newDiscussion.message`. Code that replaces the message
   * has to set both.
   */
  readonly messageControl = new FormControl<string | null>(null);
  newDiscussion = emptyDiscussion();
  courseId = 0;
  cmId = 0;
  forumId = 0;
  forum?: AddonModForumRecord;
  accessInfo: AddonModForumAccessRecord = {};
  groups: CoreGroup[] = [];
  /** The ids in `groups` that belong to real groups, and not to an entry such as "All participants". */
  groupIds: number[] = [];
  showGroups = false;
  canPin = false;
  canCreateAttachments = true;
  /** Whether the discussion waits on the device. */
  hasOffline = false;
  groupsLoaded = false;
  showForm = false;
  advanced = false;
  postInGroupMessage?: string;
  discussions?: AddonModForumNewDiscussionDiscussionsSwipeManager;

  /** Of the discussion that waits, in milliseconds; 0 for a new one. */
  private timeCreated = 0;
  private initialGroupId?: number;
  /**
   * What the form held after its first load. canLeave compares with it to see whether there is
   * anything to lose.
   */
  private originalData?: AddonModForumOriginalData;
  /**
   * Set only while this page blocks the sync, so it also tells whether there is a block to lift.
   */
  private syncId?: string;
  private syncObserver?: CoreEventObserver;
  /**
   * Lets the page go without a question once its content has been sent, stored or discarded.
   */
  private forceLeave = false;
  private isDestroyed = false;
  private isSending = false;
  /** What was sent without an answer. The site may have it when the user tries again, perhaps with a changed text. */
  private sent?: Sent<AddonModForumPostVersion>;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  /**
   * Logged once per page, however often the data is refreshed. The forum id is read at the call,
   * when the route has already set it.
   */
  private readonly logView = CoreTime.once(() =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_forum_add_discussion',
      name: Translate.instant('addon.mod_forum.addanewdiscussion'),
      data: { id: this.forumId, category: 'forum' },
      url: '/mod/forum/post.php',
    }),
  );

  /**
   * Reads the route and then loads the form. If a required parameter is missing, an error is shown
   * and the page closes without loading anything.
   */
  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.forumId = CoreNavigator.getRequiredRouteNumberParam('forumId', { route });
      this.timeCreated = CoreNavigator.getRequiredRouteNumberParam('timeCreated', { route });
      const groupId = CoreNavigator.getRouteNumberParam('groupId', { route });
      // A 0 in `newDiscussion.groupId` means that nothing is chosen yet, so a 0 from the route is
      // turned into the id of the entry for all participants. A missing parameter stays undefined,
      // and useGroups then takes the first entry.
      this.initialGroupId = groupId === 0 ? ADDON_MOD_FORUM_ALL_PARTICIPANTS : groupId;

      const { swipeEnabled, discussionsPathPrefix } = route.snapshot.data as {
        swipeEnabled?: boolean;
        discussionsPathPrefix?: string;
      };
      // Swiping goes through discussions in the list, and a new one is not there yet.
      if (this.timeCreated && swipeEnabled !== false) {
        this.discussions = new AddonModForumNewDiscussionDiscussionsSwipeManager(
          CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModForumDiscussionsSource, [
            this.courseId,
            this.cmId,
            discussionsPathPrefix ?? '',
          ]),
        );
        await this.discussions.start();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.backFrom(this.route, this.destroyRef, () => this.goBack());
      return;
    }
    await this.fetchDiscussionData();
    this.groupsLoaded = true;
  }

  ionViewDidEnter(): void {
    // Entering the page again must not add a second observer, which would show the notice twice.
    this.syncObserver ??= CoreEvents.on(
      ADDON_MOD_FORUM_AUTO_SYNCED,
      ({ forumId, userId, discussionId }) => {
        // A new discussion is not stored yet, so no sync can have sent it. Syncs of replies don't matter here.
        if (
          !this.timeCreated ||
          discussionId ||
          forumId !== this.forumId ||
          userId !== CoreSites.getCurrentSiteUserId()
        )
          return;
        void CoreDomUtils.showAlertTranslated('core.notice', 'core.contenteditingsynced');
        void this.returnToDiscussions();
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  ionViewWillLeave(): void {
    this.syncObserver?.off();
    this.syncObserver = undefined;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    // Covers a page that is destroyed while it still listens; a second call does no harm.
    this.ionViewWillLeave();
    this.unblockSync();
    this.discussions?.destroy();
  }

  /**
   * As the dialog rejects when the user refuses, the steps after it run only if the page may
   * really be left.
   */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    if (AddonModForumHelper.hasPostDataChanged(this.newDiscussion, this.originalData)) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    }
    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => CoreFileUploader.clearTmpFiles(this.newDiscussion.files));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    return true;
  }

  /**
   * Loads groups and rights again but keeps what the user has written: the stored text is not read
   * a second time.
   */
  async refreshGroups(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      CoreGroups.invalidateActivityGroupInfo(this.cmId),
      AddonModForum.invalidateCanAddDiscussion(this.forumId),
    ]);
    await this.fetchDiscussionData(true);
    await refresher?.complete();
  }

  /**
   * Only a real group gets a message. For ids of 0 or less, or a group that is not in the list, it
   * becomes undefined.
   */
  calculateGroupName(): void {
    const { groupId } = this.newDiscussion;
    const name = groupId > 0 ? this.groups.find(({ id }) => id === groupId)?.name : undefined;
    this.postInGroupMessage = name && Translate.instant('addon.mod_forum.postingroup', { groupname: name });
  }

  onMessageChange(text?: string | null): void {
    // A cleared editor may give undefined, which is stored as null like in an empty form.
    this.newDiscussion.message = text ?? null;
  }

  toggleAdvanced(): void {
    this.advanced = !this.advanced;
  }

  /**
   * Sends the discussion, or stores it if it can't be sent now. After an error the form stays as
   * it is, and `sent` keeps what may have arrived for the next try.
   */
  async add(): Promise<void> {
    // a second tap may come before the dialog that blocks the screen
    if (this.isSending) return;
    const { subject, message, subscribe, pin, files, postToAllGroups, groupId } = this.newDiscussion;
    const { forumId, courseId, forum } = this;
    // Checked before `isSending` is set, so an incomplete form doesn't block the next tap.
    if (!subject) return void CoreDomUtils.showErrorModal('addon.mod_forum.erroremptysubject', true);
    if (!message) return void CoreDomUtils.showErrorModal('addon.mod_forum.erroremptymessage', true);

    this.isSending = true;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    const siteId = CoreSites.getCurrentSiteId();
    // A waiting discussion keeps its time, because its record is found by it. A new one gets the
    // present time in milliseconds.
    const timeCreated = this.timeCreated || Date.now();
    const options = { discussionsubscribe: subscribe, ...(pin && { discussionpinned: true }) };
    // For all groups there is one discussion per real group, such as [4, 7]; otherwise a single
    // one for the chosen entry.
    const groupIds = postToAllGroups ? this.groupIds : [groupId];
    const html = CoreTextUtils.formatHtmlLines(message);
    const userid = CoreSites.getCurrentSiteUserId();
    // Takes `sent` before the next step adds this attempt to it, so it describes earlier attempts
    // only. At a first attempt it is undefined.
    const written = { userid, subject, message: html, files, timecreated: timeCreated, sent: this.sent };
    try {
      if (CoreNetwork.isOnline()) {
        // Joined and not replaced, since the site may have received any of the attempts.
        this.sent = joinSent(this.sent, await beginSending(toVersion(written), siteId));
        // if the user leaves before the site answers, a discussion that was waiting stays on the device: the next sync
        // has to know that it may have arrived
        await AddonModForumOffline.noteSentDiscussion(forumId, timeCreated, this.sent, siteId);
      }
      // Finds what an earlier attempt has brought to the site, gives it the present text and
      // returns its ids. It is handed to addNewDiscussion below.
      const useArrived = async (): Promise<number[]> => {
        // Ids of 0 or less all count as "no group" below: -1 and 0 both become 0 and match, while
        // group 5 doesn't match a discussion with 0.
        const found = await findArrivedDiscussions(forumId, postToAllGroups ? 0 : groupId, written, siteId);
        // A discussion that has arrived for everybody is left alone if the user has meanwhile chosen a group: the changed
        // text is for that group only.
        const arrived = groupIds.flatMap(
          (id) => found.find((post) => Math.max(id, 0) === Math.max(post.groupId, 0)) ?? [],
        );
        // The user may have changed the text since the earlier attempt, so what arrived is updated
        // before its id is reported.
        await Promise.all(arrived.map((post) => bringUpToDate(post, forumId, written, siteId)));
        return arrived.map(({ post }) => post.discussionid);
      };
      const ids = await AddonModForumHelper.addNewDiscussion(
        forumId,
        forum?.name ?? '',
        courseId,
        subject,
        html,
        files,
        options,
        groupIds,
        timeCreated,
        siteId,
        useArrived,
        written.sent,
      );
      // Without ids the discussion waits on the device, so its record must stay. An empty list is
      // still an answer from the site and enters here.
      if (ids) {
        // The stored copy has done its work. If deleting it fails, the discussion has still been
        // sent, so the user sees no error.
        await CoreUtils.ignoreErrors(AddonModForumSync.deleteNewDiscussion(forumId, timeCreated, siteId));
        CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'forum' });
        // With three groups and two ids, one group has been left out. The user is told, and the
        // page closes as after a success.
        if (ids.length < groupIds.length)
          void CoreDomUtils.showErrorModal('addon.mod_forum.errorposttoallgroups', true);
      }
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, !!ids, siteId);
      await this.returnToDiscussions(ids, timeCreated);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_forum.cannotcreatediscussion', true);
    } finally {
      // Reset after success, too, as the page may stay open beside the list for another
      // discussion.
      this.isSending = false;
      void modal.dismiss();
    }
  }

  async discard(): Promise<void> {
    // A refused dialog rejects, and the discussion is then kept.
    if (await CoreUtils.promiseFails(CoreDomUtils.showConfirm(Translate.instant('core.areyousure')))) return;
    await AddonModForumSync.discardNewDiscussion(this.forumId, this.timeCreated);
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    await this.returnToDiscussions();
  }

  /**
   * Used for the first load and for refreshes. A failure hides the form, and a later refresh that
   * works brings it back.
   */
  private async fetchDiscussionData(refresh = false): Promise<void> {
    const { courseId, cmId, forumId } = this;
    try {
      const [{ groups, canPin, canCreateAttachments }, forum, accessInfo] = await Promise.all([
        getPostingGroups(courseId, cmId, forumId),
        AddonModForum.getForum(courseId, cmId),
        AddonModForum.getAccessInformation(forumId, { cmId }),
      ]);
      // If the groups come without an answer about pinning or attachments, the former values stay.
      Object.assign(this, {
        forum,
        accessInfo,
        canPin: canPin ?? this.canPin,
        canCreateAttachments: canCreateAttachments ?? this.canCreateAttachments,
      });
      // Has to come before the stored discussion is loaded, which picks its entry from `groups`.
      this.useGroups(groups);
      if (this.timeCreated && !refresh) await this.loadStoredDiscussion();

      const { subject, message, files } = this.newDiscussion;
      // Only set once: after a refresh, text typed before it still has to count as a change. The
      // files are copied, because adding one to the form's list would otherwise change the
      // original as well.
      this.originalData ??= { subject, message, files: [...files] };
      this.showForm = true;
      void this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_forum.errorgetgroups', true);
      this.showForm = false;
    }
  }

  /**
   * Fills the choice of groups; undefined means that the forum offers none. A given list needs at
   * least one entry, as the first is the fallback.
   */
  private useGroups(groups?: CoreGroup[]): void {
    this.showGroups = !!groups;
    this.groups = groups ?? [];
    this.groupIds = this.groups.map(({ id }) => id).filter((id) => id > 0);
    // Applies only while the id is 0, so a refresh keeps the user's choice. With 7 from the route,
    // entry 7 is taken if it is listed, otherwise the first one.
    if (groups) this.newDiscussion.groupId ||= (groups.find(({ id }) => id === this.initialGroupId) ?? groups[0]).id;
    // With one real group or none, posting to all groups would make no difference.
    if (this.groupIds.length <= 1) this.newDiscussion.postToAllGroups = false;
    this.calculateGroupName();
  }

  /**
   * Puts the waiting discussion into the form. The order matters: wait for a running sync, block
   * further ones, and only then read the record, so that no sync can send it while it is edited.
   */
  private async loadStoredDiscussion(): Promise<void> {
    const { forumId, timeCreated, groups } = this;
    const syncId = AddonModForumSync.getForumSyncId(forumId);
    await AddonModForumSync.waitForSync(syncId);
    // The page may have been closed during the wait. ngOnDestroy has then already run, and nobody
    // would lift a block set now.
    if (this.isDestroyed) return;
    this.syncId = syncId;
    CoreSync.blockOperation(ADDON_MOD_FORUM_COMPONENT, syncId);

    const stored = await AddonModForumOffline.getNewDiscussion(forumId, timeCreated);
    const { subject, message, groupid, options } = stored;
    const { discussionsubscribe, discussionpinned, attachmentsid: attached } = options;
    const isForAll = groupid === ADDON_MOD_FORUM_ALL_GROUPS;
    const files: CoreFileEntry[] = [];
    // Only an object lists files: those on the site directly, those on the device by a flag, and
    // they are read separately. Anything else leaves the list empty.
    if (typeof attached === 'object') {
      files.push(...attached.online);
      if (attached.offline)
        files.push(...(await AddonModForumHelper.getNewDiscussionStoredFiles(forumId, timeCreated)));
    }
    // Brings back what earlier attempts noted, so add can look for them even after the app was
    // closed.
    this.sent = getSent(stored);
    this.hasOffline = true;
    // A discussion for all groups has no group of its own. The first entry is filled in, so there
    // is a valid choice if the user turns the switch off.
    this.newDiscussion = {
      subject,
      message,
      files,
      postToAllGroups: isForAll,
      groupId: isForAll ? (groups.at(0)?.id ?? 0) : groupid,
      subscribe: !!discussionsubscribe,
      pin: !!discussionpinned,
    };
    this.messageControl.setValue(message);
    this.calculateGroupName();
    const hasOtherGroup = groups.length > 0 && this.newDiscussion.groupId !== groups[0].id;
    // Opens the further options if one of them differs from its default. Otherwise the user would
    // not see, for example, that the discussion is pinned or has files.
    this.advanced = !discussionsubscribe || !!discussionpinned || files.length > 0 || hasOtherGroup || isForAll;
  }

  /** @param discussionIds Null when the discussion waits on the device. */
  private async returnToDiscussions(discussionIds?: number[] | null, discTimecreated?: number): Promise<void> {
    const {
      forumId,
      cmId,
      newDiscussion: { groupId, postToAllGroups, files },
    } = this;
    // Has to be set before the navigation, which asks canLeave while the form still holds its
    // text.
    this.forceLeave = true;
    CoreFileUploader.clearTmpFiles(files);
    // Tells the list what to show: ids for a discussion on the site, null for one that waits.
    // After a discard or a sync both ids and time are missing.
    CoreEvents.trigger(
      ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT,
      {
        forumId,
        cmId,
        discussionIds,
        discTimecreated,
        groupId: this.showGroups && !postToAllGroups ? groupId : undefined,
      },
      CoreSites.getCurrentSiteId(),
    );
    // On a phone the page closes here, and ngOnDestroy lifts the block.
    if (!this.splitView?.outletActivated) return CoreNavigator.backFrom(this.route, this.destroyRef);

    // on a tablet, the page stays open beside the list, with an empty form for another discussion
    this.newDiscussion = { ...this.newDiscussion, subject: '', message: null, files: [], postToAllGroups: false };
    this.messageControl.setValue(null);
    // Matches the emptied form, so leaving it untouched raises no question.
    this.originalData = { subject: '', message: null, files: [] };
    // The next discussion is unsaved work again, so canLeave has to ask once more.
    this.hasOffline = this.forceLeave = false;
    // The next discussion must get a time of its own; with the old one it would be taken for the
    // same record.
    this.timeCreated = 0;
    // Otherwise the next discussion would be looked for among the attempts of this one.
    this.sent = undefined;
    this.unblockSync();
  }

  /**
   * May be called at any time: without a `syncId` there is no block, and clearing it keeps a
   * second call from lifting a block set by somebody else.
   */
  private unblockSync(): void {
    if (this.syncId) CoreSync.unblockOperation(ADDON_MOD_FORUM_COMPONENT, this.syncId);
    this.syncId = undefined;
  }

  private async goBack(): Promise<void> {
    // Two steps up, as the address ends in "new/" and the time.
    await (this.splitView?.outletActivated ? CoreNavigator.navigate('../../') : CoreNavigator.back());
  }
}

/** Knows which of the discussions that wait the page shows. */
class AddonModForumNewDiscussionDiscussionsSwipeManager extends AddonModForumDiscussionsSwipeManager {
  /**
   * The path holds the time, as a waiting discussion has no id of the site. With an empty prefix
   * and the time 1700000000000 it is "new/1700000000000".
   */
  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    return `${this.getSource().DISCUSSIONS_PATH_PREFIX}new/${route.params['timeCreated']}`;
  }
}

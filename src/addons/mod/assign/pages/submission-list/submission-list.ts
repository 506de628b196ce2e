/*
 * Lists the submissions of an assignment, filtered by status and group, beside the open submission
 * if the screen has room. The route parameters choose a source, which holds the group and the
 * assignment; a list manager shows its items and handles the selection. Once the view exists, the
 * assignment is loaded and the manager started. Later changes arrive as events: a grade given here
 * reloads the list at once, and a sync refreshes everything. The source's keepsListed flag decides
 * whether somebody who was just graded stays in a filtered list.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { AddonModAssignSubmissionsSource } from '../../classes/submissions-source';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED,
  ADDON_MOD_ASSIGN_GRADED_EVENT,
  ADDON_MOD_ASSIGN_MANUAL_SYNCED,
  AddonModAssignSubmissionsFilter as Filter,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import type {
  AddonModAssignSubmissionForList,
  AddonModAssignSubmissionSavedEventData,
  AddonModAssignSyncedEventData,
} from '../../types';

/** What everybody has handed in. */
@Component({
  selector: 'page-addon-mod-assign-submission-list',
  templateUrl: './submission-list.html',
  styleUrl: './submission-list.scss',
  standalone: false,
})
export class AddonModAssignSubmissionListPage implements AfterViewInit, OnDestroy {
  title = '';
  submissions?: CoreListItemsManager<AddonModAssignSubmissionForList, AddonModAssignSubmissionsSource>;
  /** Whether there is no list, because it could not be loaded. */
  hasFailed = false;

  /**
   * Set by Angular once the view exists, which is why the list is started in ngAfterViewInit and
   * not in the constructor.
   */
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private observers: CoreEventObserver[] = [];
  private stopListening?: () => void;

  get source(): AddonModAssignSubmissionsSource | undefined {
    return this.submissions?.getSource();
  }

  /**
   * Either sets up the source, the list and the observers, or shows the error and goes back. In
   * the second case submissions stays undefined, and the other methods have to cope with that.
   */
  constructor() {
    const route = inject(ActivatedRoute);
    try {
      const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      const moduleId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      // When the browser has reloaded the page, the filter is only known from the address of the submission that is
      // open beside the list.
      const status =
        CoreNavigator.getRouteParam<Filter>('status', { route }) ??
        CoreNavigator.getRouteParam<Filter>('selectedStatus', { route });
      // Course, module and status together identify the source. The review page asks for it with
      // the same three values, so swiping there follows this list.
      const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModAssignSubmissionsSource, [
        courseId,
        moduleId,
        status,
      ]);
      // A missing group becomes 0.
      source.groupId = CoreNavigator.getRouteNumberParam('groupId', { route }) || 0;
      // The name replaces the title set below as soon as the assignment is known; until then the
      // old title stays.
      this.stopListening = source.addListener({
        onItemsUpdated: () => (this.title = source.assign?.name || this.title),
      });
      this.submissions = new CoreListItemsManager(source, AddonModAssignSubmissionListPage);
      this.title = Translate.instant(getTitle(status));
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.observers = [
      CoreEvents.on(
        ADDON_MOD_ASSIGN_GRADED_EVENT,
        ({ assignmentId, userId }: AddonModAssignSubmissionSavedEventData) => {
          // Both have to match: the event carries the id of the current user, and it is about the
          // assignment of this list.
          const isOwn = userId === CoreSites.getCurrentSiteUserId() && assignmentId === this.source?.assign?.id;
          if (this.submissions?.loaded && isOwn) void this.showGrade(assignmentId);
        },
        this.siteId,
      ),
      CoreEvents.onMultiple(
        [ADDON_MOD_ASSIGN_AUTO_SYNCED, ADDON_MOD_ASSIGN_MANUAL_SYNCED],
        (data) => {
          const { context } = data as AddonModAssignSyncedEventData;
          // A sync with the context "submission-list" is passed over, so that one made for this
          // list does not make it load again.
          if (this.submissions?.loaded && context !== 'submission-list') void this.refreshAll();
        },
        this.siteId,
      ),
    ];
  }

  async ngAfterViewInit(): Promise<void> {
    // Reports its own errors and does not throw, so the list is started even if the assignment
    // could not be loaded.
    await this.fetchAssignment(true);
    await this.submissions?.start(this.splitView);
  }

  /**
   * The source can outlive this page, so the listener has to be taken off it, or it would go on
   * setting the title of a page that is gone.
   */
  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
    this.stopListening?.();
    this.submissions?.destroy();
  }

  async refreshList(refresher?: CoreRefresher): Promise<void> {
    // The user has asked for a new list, so people who no longer fit the filter may leave it now.
    if (this.source) this.source.keepsListed = false;
    await this.refreshAll(true);
    refresher?.complete();
  }

  async changeGroup(groupId: number): Promise<void> {
    const { source } = this;
    if (!source) return;
    // Kept for the case that loading fails. It is put back only if no other group was chosen
    // meanwhile: when going from 0 to 3 and then to 5, a late failure of 3 leaves 5 alone.
    const { groupId: before } = source;
    // Has to be set before the reload, which loads the submissions for the group of the source.
    source.groupId = groupId;
    source.keepsListed = false;
    try {
      await this.submissions?.reload();
    } catch (error) {
      // the submissions of the group before are still shown
      if (source.groupId === groupId) source.groupId = before;
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting assigment data.');
    }
  }

  /** Asks for the new grade first, as the whole list takes several answers of the site. */
  private async showGrade(assignmentId: number): Promise<void> {
    const { source } = this;
    if (!source) return;
    // Set before the reload, or the student just graded would vanish from a list of those who need
    // grading and the rows would move under the teacher's finger.
    source.keepsListed = true;
    await CoreUtils.ignoreErrors(AddonModAssign.invalidateAssignmentGradesData(assignmentId));
    // A failure is ignored here because the full refresh below tries again and shows its errors.
    await CoreUtils.ignoreErrors(source.reload());
    await this.refreshAll(true);
  }

  private async refreshAll(sync = false): Promise<void> {
    await CoreUtils.ignoreErrors(this.source?.invalidateCache()); // if this fails, the list shows the stored answers
    void this.fetchAssignment(sync);
  }

  private async fetchAssignment(sync = false): Promise<void> {
    const { source } = this;
    try {
      await source?.loadAssignment(sync);
      this.hasFailed = false;
      if (source?.assign) await this.logView(source.assign);
    } catch (error) {
      // If a list is already on the page, it stays in sight and the error is only shown as a
      // message.
      this.hasFailed = !this.submissions?.loaded;
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting assigment data.');
    }
  }

  private async logView({ id, cmid, name }: { id: number; cmid: number; name: string }): Promise<void> {
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_assign_get_submissions',
      name: Translate.instant('addon.mod_assign.subpagetitle', {
        contextname: name,
        subpage: Translate.instant('addon.mod_assign.grading'),
      }),
      data: { assignid: id, category: 'assign' },
      url: `/mod/assign/view.php?id=${cmid}&action=grading`,
    });
  }
}

/** Key of the title until the name of the assignment is known. */
function getTitle(status?: Filter): string {
  // Without a filter the list holds all participants. Other filters become part of the key, so a
  // value "draft" gives "addon.mod_assign.submissionstatus_draft", and a new filter needs a string
  // of that form.
  if (!status) return 'addon.mod_assign.numberofparticipants';
  return status === Filter.NEED_GRADING
    ? 'addon.mod_assign.numberofsubmissionsneedgrading'
    : `addon.mod_assign.submissionstatus_${status}`;
}

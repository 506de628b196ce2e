/*
 * Shows the main page of an assignment and keeps it up to date. Loading fetches the assignment,
 * syncs it if asked, and then splits: users who can view all submissions get dates and counts for
 * a group, and for the others it is checked whether they can see their own submission. Events
 * about saved, graded or submitted work lead to a refresh once the editor is gone. The loaded
 * assignment is shared by nearly all of this, and events are matched against its id.
 */
import { CoreSiteClock } from '@/core/services/sites/clock';
import { Component, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED,
  ADDON_MOD_ASSIGN_COMPONENT,
  ADDON_MOD_ASSIGN_GRADED_EVENT,
  ADDON_MOD_ASSIGN_MANUAL_SYNCED,
  ADDON_MOD_ASSIGN_PAGE_NAME,
  ADDON_MOD_ASSIGN_STARTED_EVENT,
  ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT,
  ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT,
  ADDON_MOD_ASSIGN_WARN_GROUPS_OPTIONAL,
  ADDON_MOD_ASSIGN_WARN_GROUPS_REQUIRED,
  AddonModAssignSubmissionsFilter as Filter,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSync } from '../../services/assign-sync';
import type {
  AddonModAssignAssign,
  AddonModAssignGradingSummary,
  AddonModAssignSubmissionSavedEventData,
  AddonModAssignSyncedEventData,
  AddonModAssignSyncResult,
} from '../../types';
import { AddonModAssignSubmissionComponent } from '../submission/submission';

/**
 * The summary can hold a boolean or a string here, so setGroup turns the value into a string
 * before the lookup. Values without an entry, such as false, give no text.
 */
const UNGROUPED_TEXTS: Record<string, string | undefined> = {
  true: 'ungroupedusers',
  [ADDON_MOD_ASSIGN_WARN_GROUPS_REQUIRED]: 'ungroupedusers',
  [ADDON_MOD_ASSIGN_WARN_GROUPS_OPTIONAL]: 'ungroupedusersoptional',
};

/** A row with a number of submissions. A tap on it opens their list. */
interface Count {
  heading: string;
  description: string;
  count: number;
  /**
   * Without a filter, the row opens the list of all submissions.
   */
  filter?: Filter;
  canOpen: boolean;
}

/** An assignment. Students see their own submission, and teachers the numbers of submissions. */
@Component({ selector: 'addon-mod-assign-index', templateUrl: './index.html', standalone: false })
export class AddonModAssignIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  override component = ADDON_MOD_ASSIGN_COMPONENT;
  protected override pluginName = 'assign';
  protected override syncEventName = ADDON_MOD_ASSIGN_AUTO_SYNCED;

  assign?: AddonModAssignAssign;
  canViewAllSubmissions = false;
  canViewOwnSubmission = false;
  groupInfo: CoreGroupInfo = {
    groups: [],
    separateGroups: false,
    visibleGroups: false,
    defaultGroupId: 0,
    canAccessAllGroups: false,
  };
  counts: Count[] = [];
  /** Last part of the key of the text about people without a group. */
  ungroupedText?: string;
  timeRemaining = '';
  lateSubmissions = '';
  /** The user's own submission. */
  submission?: AddonModAssignSubmissionComponent;

  private readonly currentUserId = CoreSites.getRequiredCurrentSite().getUserId();
  private observers: CoreEventObserver[] = [];
  /**
   * True from the first change event until the editor is gone. Events in that time don't start a
   * refresh of their own.
   */
  private isAboutToRefresh = false;

  @ViewChild(AddonModAssignSubmissionComponent)
  set submissionComponent(component: AddonModAssignSubmissionComponent | undefined) {
    // The footer shows this component, and Angular is checking the footer right now: a change in the middle of that
    // would be an error.
    if (component !== this.submission) setTimeout(() => (this.submission = component));
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Only the event for submitting passes mayComplete as true, so saving or grading doesn't check
    // completion.
    const onChange = (name: string, mayComplete = false): CoreEventObserver =>
      CoreEvents.on(
        name,
        (data: AddonModAssignSubmissionSavedEventData) => void this.refreshAfterChange(data, mayComplete),
        this.siteId,
      );
    this.observers = [
      onChange(ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT),
      onChange(ADDON_MOD_ASSIGN_GRADED_EVENT),
      onChange(ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT, true),
      // the pages that open from here have sent what waited on the device
      CoreEvents.on(ADDON_MOD_ASSIGN_MANUAL_SYNCED, (data) => this.autoSyncEventReceived(data), this.siteId),
      CoreEvents.on(
        ADDON_MOD_ASSIGN_STARTED_EVENT,
        ({ assignmentId }: { assignmentId: number }) => {
          // Before the assignment is loaded its id is undefined, so no event matches.
          if (assignmentId === this.assign?.id) void this.showLoadingAndRefresh(false);
        },
        this.siteId,
      ),
    ];
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // Without this, events would go on refreshing a component that is gone.
    this.observers.forEach((observer) => observer.off());
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    // Ionic calls these hooks on the page and not on components inside it, so entering and leaving
    // are passed on by hand.
    this.submission?.ionViewDidEnter();
  }

  override ionViewDidLeave(): void {
    super.ionViewDidLeave();
    this.submission?.ionViewDidLeave();
  }

  /** Shows how many submissions there are in a group. */
  async setGroup(groupId = 0): Promise<void> {
    // Stored before the request so that a late answer can be recognised. If the user picks group 5
    // and then group 8, the answer for 5 finds 8 here and is dropped.
    this.group = groupId;
    const { assign } = this;
    // Until the assignment is loaded, the choice is only remembered. fetchContent calls this
    // method again with the stored group.
    if (!assign) return;

    const { gradingsummary } = await AddonModAssign.getSubmissionStatus(assign.id, { groupId, cmId: this.module.id });
    // the user has selected another group meanwhile
    if (this.group !== groupId) return;
    this.ungroupedText = assign.teamsubmission
      ? UNGROUPED_TEXTS[String(gradingsummary?.warnofungroupedusers)]
      : undefined;
    // Without a summary the rows are cleared, so that the numbers of the former group don't stay
    // on screen.
    this.counts = gradingsummary ? this.getCounts(assign, gradingsummary) : [];
  }

  /** The user has chosen a group. */
  changeGroup(groupId: number): void {
    void CoreUtils.ignoreErrors(this.setGroup(groupId)); // if this fails, the numbers of the group before stay
  }

  async goToSubmissionList(status?: Filter, hasSubmissions = false): Promise<void> {
    // A filtered list without submissions isn't opened. Without a status, the full list opens
    // whatever the second argument says.
    if (status && !hasSubmissions) return;
    // Without a status the spread adds nothing, so the parameter is left out rather than sent as
    // undefined.
    const params = { groupId: this.group || 0, ...(status && { status }) };
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_ASSIGN_PAGE_NAME}/${this.courseId}/${this.module.id}/submission`,
      { params },
    );
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const {
      courseId,
      module: { id: cmId },
    } = this;
    const assign = await AddonModAssign.getAssignment(courseId, cmId);
    // Has to be set before the sync below, because sync throws without an assignment.
    this.assign = assign;
    this.dataRetrieved.emit(assign);
    this.description = assign.intro;
    // The sync comes before the check for offline data, so that hasOffline tells what is still
    // waiting afterwards.
    if (sync) await this.syncActivity(showErrors);
    await AddonModAssignSync.showSyncWarnings(assign.id);
    this.hasOffline = await AddonModAssignOffline.hasAssignOfflineData(assign.id);

    const { canviewsubmissions } = await AddonModAssign.getSubmissions(assign.id, { cmId });
    this.canViewAllSubmissions = canviewsubmissions;
    if (canviewsubmissions) {
      this.setDates(assign);
      this.groupInfo = await CoreGroups.getActivityGroupInfo(assign.cmid);
      // The group selected before is kept if it is still valid for the groups just fetched. This
      // matters on a refresh, when the user may already have picked one.
      await this.setGroup(CoreGroups.validateGroupId(this.group, this.groupInfo));
      // Users who see all submissions stop here, so their own submission isn't checked.
      return;
    }

    try {
      // The answer itself isn't used: what counts is whether the request succeeds.
      await AddonModAssign.getSubmissionStatus(assign.id, { cmId });
      this.canViewOwnSubmission = true;
    } catch (error) {
      this.canViewOwnSubmission = false;
      // A missing permission is an expected outcome and just hides the submission. Any other error
      // makes the load fail.
      if (getErrorCode(error) !== 'nopermission') throw error;
    }
  }

  protected override async invalidateContent(): Promise<void> {
    const { assign, canViewAllSubmissions, currentUserId, group } = this;
    // Some of these may not exist yet: without a loaded assignment or a displayed submission,
    // their entries are left out or undefined, which Promise.all accepts. The status for the
    // selected group is only invalidated for users who see all submissions, because their counts
    // come from it.
    await Promise.all([
      AddonModAssign.invalidateAssignmentData(this.courseId),
      this.submission?.invalidateAndRefresh(true),
      ...(assign ? [AddonModAssign.invalidateAllSubmissionData(assign.id)] : []),
      ...(assign && canViewAllSubmissions
        ? [AddonModAssign.invalidateSubmissionStatusData(assign.id, currentUserId, group)]
        : []),
    ]);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.assign) return;
    const { id } = this.assign;
    // Failures are swallowed one by one, so a failed log on the site doesn't stop the analytics
    // event, and neither of them stops the next log.
    const log = async (logging: Promise<void>, ws: string, sendUrl = false): Promise<void> => {
      await CoreUtils.ignoreErrors(logging);
      await CoreUtils.ignoreErrors(this.analyticsLogEvent(ws, { sendUrl }));
    };
    await log(AddonModAssign.logView(id), 'mod_assign_view_assign', true);
    // Starts only after the general view has been logged. Users who can see neither all
    // submissions nor their own get no second log.
    if (this.canViewAllSubmissions) await log(AddonModAssign.logGradingView(id), 'mod_assign_view_grading_table');
    else if (this.canViewOwnSubmission)
      await log(AddonModAssign.logSubmissionView(id), 'mod_assign_view_submission_status');
  }

  protected override async sync(): Promise<AddonModAssignSyncResult> {
    if (!this.assign) throw new CoreError('Cannot sync without a assign.');
    return AddonModAssignSync.syncAssign(this.assign.id);
  }

  protected override hasSyncSucceed({ updated }: AddonModAssignSyncResult): boolean {
    // The submission on screen is only fetched again if the sync has changed something. Nobody
    // waits for that refresh, so the result is returned at once.
    if (updated) void this.submission?.invalidateAndRefresh();
    return updated;
  }

  protected override isRefreshSyncNeeded({ assignId }: AddonModAssignSyncedEventData): boolean {
    // Syncs of other assignments are ignored, and so is any sync that ends before this assignment
    // is loaded.
    return assignId === this.assign?.id;
  }

  private async refreshAfterChange(
    { assignmentId, userId }: AddonModAssignSubmissionSavedEventData,
    mayComplete: boolean,
  ): Promise<void> {
    // Only changes to the current user's own work in this assignment go on from here. A teacher
    // who grades somebody else doesn't set off this refresh.
    if (assignmentId !== this.assign?.id || userId !== this.currentUserId) return;
    // Has to stay above the return below. If work is saved and then submitted, the second event
    // finds a refresh already pending, but completion must still be checked for it.
    if (mayComplete) this.checkCompletion();
    // work is often saved and submitted right after, and one refresh is enough for both
    if (this.isAboutToRefresh) return;

    // The loading state is shown at once, although the refresh itself waits for the editor to go.
    this.isAboutToRefresh = this.showLoading = true;
    await this.whenEditorIsGone(assignmentId);
    // Cleared before the refresh starts, so a change that arrives during the refresh leads to
    // another one.
    this.isAboutToRefresh = false;
    // The user may have left the page during the wait.
    if (!this.isDestroyed) await this.showLoadingAndRefresh(true);
  }

  private setDates({ duedate, cutoffdate }: AddonModAssignAssign): void {
    const now = CoreSiteClock.timestamp();
    const translate = (key: string, $a?: string): string => Translate.instant(`addon.mod_assign.${key}`, { $a });
    // Both texts are cleared first because this runs again on a refresh, and the dates may have
    // been removed since.
    this.timeRemaining = '';
    this.lateSubmissions = '';
    // Times are in seconds. With a due date of 1000 and a clock at 400, the remaining 600 seconds
    // are shown; from 1000 on, the text says that the assignment is due.
    if (duedate > 0)
      this.timeRemaining = duedate > now ? CoreTimeUtils.formatTime(duedate - now) : translate('assignmentisdue');
    // Only past the due date, and only with a cut-off date. With a due date of 1000 and a clock at
    // 1200, a cut-off at 1500 still accepts late work, and one at 1100 doesn't. The date is
    // multiplied by 1000 because userDate takes milliseconds.
    if (duedate > 0 && duedate < now && cutoffdate) {
      this.lateSubmissions =
        cutoffdate > now
          ? translate('latesubmissionsaccepted', CoreTimeUtils.userDate(cutoffdate * 1000))
          : translate('nomoresubmissionsaccepted');
    }
  }

  private getCounts(
    { teamsubmission, submissiondrafts }: AddonModAssignAssign,
    summary: AddonModAssignGradingSummary,
  ): Count[] {
    // A row without a filter can be opened at any count, and a filtered one only above zero.
    // goToSubmissionList follows the same rule, so the two have to change together.
    const countOf = (key: string, count: number, filter?: Filter): Count => ({
      heading: `addon.mod_assign.${key}`,
      description: `addon.mod_assign.${key}countdescription`,
      count,
      filter,
      canOpen: !filter || count > 0,
    });
    // Rows that don't apply are left out. With 20 participants, 5 submitted and 2 to be graded, no
    // drafts and no teams, there are three rows: 20, 5 and 2. With teams, the first row counts
    // teams and the one for grading is missing.
    return [
      ...(summary.participantcount
        ? [countOf(teamsubmission ? 'numberofteams' : 'numberofparticipants', summary.participantcount)]
        : []),
      ...(summary.submissionsenabled
        ? [
            ...(submissiondrafts
              ? [countOf('numberofdraftsubmissions', summary.submissiondraftscount, Filter.DRAFT)]
              : []),
            countOf('numberofsubmittedassignments', summary.submissionssubmittedcount, Filter.SUBMITTED),
            ...(teamsubmission
              ? []
              : [countOf('numberofsubmissionsneedgrading', summary.submissionsneedgradingcount, Filter.NEED_GRADING)]),
          ]
        : []),
    ];
  }
}

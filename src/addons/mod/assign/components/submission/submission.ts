import { Component, Input, type OnDestroy, type OnInit, QueryList, ViewChild, ViewChildren } from '@angular/core';
import type { CoreTabInfo } from '@/core/classes/tabs-base';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGroups } from '@/core/services/groups';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { AddonModAssignGradingForm } from '../../classes/grading-form';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED, ADDON_MOD_ASSIGN_COMPONENT, ADDON_MOD_ASSIGN_GRADED_EVENT, ADDON_MOD_ASSIGN_MANUAL_SYNCED,
  ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS, AddonModAssignGradingStatuses as Grading, AddonModAssignReopenMethods as Reopen,
  AddonModAssignSubmissionStatuses as Status,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSync } from '../../services/assign-sync';
import { AddonModAssignSubmissionDelegate } from '../../services/submission-delegate';
import type {
  AddonModAssignAssign, AddonModAssignFeedback, AddonModAssignLastAttempt, AddonModAssignPlugin, AddonModAssignPreviousAttempt,
  AddonModAssignSubmission, AddonModAssignSubmissionSavedEventData, AddonModAssignSubmissionStatus, AddonModAssignSyncedEventData,
} from '../../types';
import { AddonModAssignSubmissionPluginComponent } from '../submission-plugin/submission-plugin';
import { type AddonModAssignBadge, getGradingBadge, getStatusBadge } from './status';
import { getTimeLeft, NO_TIME_LIMIT } from './time-left';

/**
 * A submission: the user's own, or for teachers that of somebody else, with its grade. What the user can do with it stands in
 * `addon-mod-assign-submission-controls`, which belongs to the footer of the page.
 */
@Component({ selector: 'addon-mod-assign-submission', templateUrl: './submission.html', styleUrl: './submission.scss', standalone: false })
export class AddonModAssignSubmissionComponent implements OnInit, OnDestroy {
  @Input() courseId!: number;
  @Input() moduleId!: number;
  /** Whose submission a teacher looks at. */
  @Input() submitId?: number;
  /** The number that stands for that user while names are hidden. */
  @Input() blindId?: number;

  loaded = false;
  selectedTab = 'submission';

  assign?: AddonModAssignAssign;
  lastAttempt?: AddonModAssignLastAttempt;
  userSubmission?: AddonModAssignSubmission;
  previousAttempt?: AddonModAssignPreviousAttempt;
  isPreviousAttemptEmpty = true;
  /** Whose submission it is, when it is not the user's own and names can be seen. */
  user?: CoreUserProfile;
  blindMarking = false;
  fromDate?: string;
  statusBadge?: AddonModAssignBadge;
  gradingBadge?: AddonModAssignBadge;
  submissionPlugins: AddonModAssignPlugin[] = [];
  membersToSubmit: CoreUserProfile[] = [];
  unsupportedEditPlugins: string[] = [];
  moduleUrl?: string;
  timeLeft = NO_TIME_LIMIT;
  /** Counted from 1; 0 while attempts are not counted. */
  currentAttempt = 0;

  /** Whether work waits on the device, and whether it was submitted there. */
  hasOffline = false;
  submittedOffline = false;
  canEdit = false;
  canSubmit = false;

  feedback?: AddonModAssignFeedback;
  grader?: CoreUserProfile;
  /** Only for those who may grade. */
  grading?: AddonModAssignGradingForm;
  allowAddAttempt = false;
  workflowStatus?: string;

  readonly siteId = CoreSites.getCurrentSiteId();
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** Sites tell these dates elsewhere since that release. */
  readonly showDates = !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.11');

  @ViewChild(CoreTabsComponent) private tabs?: CoreTabsComponent;
  @ViewChildren(AddonModAssignSubmissionPluginComponent) private plugins?: QueryList<AddonModAssignSubmissionPluginComponent>;

  private isDestroyed = false;
  private loads = 0;
  private readonly syncObserver = CoreEvents.onMultiple(
    [ADDON_MOD_ASSIGN_AUTO_SYNCED, ADDON_MOD_ASSIGN_MANUAL_SYNCED],
    (data) => void this.onSynced(data as AddonModAssignSyncedEventData), this.siteId,
  );

  /** Whether a teacher looks at somebody's work. */
  get isGrader(): boolean {
    return !!this.submitId;
  }

  get userId(): number {
    return this.submitId || this.currentUserId;
  }

  get attempts(): { current: number; total: number | string } {
    const total = this.assign?.maxattempts ?? 0;
    return {
      current: this.currentAttempt,
      total: total === ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS ? Translate.instant('addon.mod_assign.unlimitedattempts') as string : total,
    };
  }

  ngOnInit(): void {
    void this.loadData(true);
  }

  ngOnDestroy(): void {
    this.setGradeSyncBlocked(false);
    this.isDestroyed = true;
    this.syncObserver.off();
  }

  /** To be called when the page has been entered. */
  ionViewDidEnter(): void {
    this.tabs?.ionViewDidEnter();
  }

  /** To be called when the page has been left. */
  ionViewDidLeave(): void {
    this.tabs?.ionViewDidLeave();
  }

  /** @param sync Whether to send what waits on the device first. */
  async invalidateAndRefresh(sync = false): Promise<void> {
    this.loaded = false;
    const { assign, courseId, moduleId, userId } = this;
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModAssign.invalidateAssignmentData(courseId),
      ...assign ? [
        AddonModAssign.invalidateSubmissionStatusData(assign.id, userId, undefined, !!this.blindId),
        AddonModAssign.invalidateAssignmentUserMappingsData(assign.id),
        AddonModAssign.invalidateListParticipantsData(assign.id),
        AddonModAssign.invalidateAssignmentGradesData(assign.id),
      ] : [],
      CoreGradesHelper.invalidateGradeModuleItems(courseId, userId),
      CoreCourse.invalidateModule(moduleId),
      ...this.plugins?.map((plugin) => plugin.invalidate()) ?? [],
    ]);
    await this.loadData(sync);
  }

  tabSelected({ id = 'submission' }: CoreTabInfo): void {
    this.selectedTab = id;
    this.setGradeSyncBlocked(id === 'grade');
  }

  /** The clock of the attempt has reached its end. */
  timeUp(): void {
    this.timeLeft = { ...this.timeLeft, isOver: true };
  }

  showAdvancedGrade(): void {
    if (!this.feedback?.advancedgrade) return;
    void CoreTextUtils.viewText(Translate.instant('core.grades.grade') as string, this.feedback.gradefordisplay, {
      component: ADDON_MOD_ASSIGN_COMPONENT, componentId: this.moduleId,
    });
  }

  /** Asked before the page is left. Rejects when the teacher wants to go on. */
  async canLeave(): Promise<boolean> {
    if (await this.hasDataToSave()) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit') as string);
      await this.discardDrafts();
    }
    return true;
  }

  /** Saves the grade, if there is something to save. */
  async submitGrade(): Promise<void> {
    const { assign, grading, feedback, userId, userSubmission } = this;
    if (!assign || !grading || !await this.hasDataToSave(true)) return;

    const value = grading.getValue(), modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const pluginData = feedback?.plugins ? await AddonModAssignHelper.prepareFeedbackPluginData(assign.id, userId, feedback) : {};
      try {
        await AddonModAssign.submitGradingForm(
          assign.id, userId, this.courseId, value, userSubmission?.id ? userSubmission.attemptnumber : -1, grading.addAttempt, this.lastAttempt?.gradingstatus ?? '',
          grading.applyToAll, grading.getOutcomes(), pluginData,
        );
        await this.discardDrafts();
      } finally {
        void this.invalidateAndRefresh(true);
        const data: AddonModAssignSubmissionSavedEventData = { assignmentId: assign.id, submissionId: userId, userId: this.currentUserId };
        CoreEvents.trigger(ADDON_MOD_ASSIGN_GRADED_EVENT, data, this.siteId);
      }
    } finally {
      this.tabs?.selectTab('submission');
      await modal.dismiss();
    }
  }

  /** @param isSaving Whether a grade that waits on the device counts, though the user has not changed it. */
  private async hasDataToSave(isSaving = false): Promise<boolean> {
    const { assign, grading, feedback, userSubmission } = this;
    if (!assign || !grading?.canSave || !this.loaded) return false;
    if ((isSaving && grading.hasOfflineGrade) || grading.hasChanged) return true;
    return !!feedback && CoreUtils.ignoreErrors(AddonModAssignHelper.hasFeedbackDataChanged(assign, userSubmission, feedback, this.userId), false);
  }

  private async discardDrafts(): Promise<void> {
    if (this.assign && this.feedback) await AddonModAssignHelper.discardFeedbackPluginData(this.assign.id, this.userId, this.feedback);
  }

  /** While a teacher works on a grade, nobody sends an older one. */
  private setGradeSyncBlocked(block: boolean): void {
    if (this.isDestroyed || !this.assign || !this.grading) return;
    const id = AddonModAssignSync.getGradeSyncId(this.assign.id, this.userId);
    if (block) CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, id, undefined, this.siteId);
    else CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, id, undefined, this.siteId);
  }

  private async onSynced({ gradesBlocked, context, submitId }: AddonModAssignSyncedEventData): Promise<void> {
    const isOwnSync = context === 'submission' && submitId === this.userId;
    if (!this.loaded || !this.grading || gradesBlocked.includes(this.userId) || isOwnSync) return;
    if (!await this.hasDataToSave() && !this.isDestroyed) await this.invalidateAndRefresh();
  }

  private async loadData(sync = false): Promise<void> {
    const load = ++this.loads;
    try {
      const { courseId, moduleId, userId, isGrader } = this, assign = await AddonModAssign.getAssignment(courseId, moduleId);
      if (sync && isGrader) await CoreUtils.ignoreErrors(this.sync(assign));
      this.blindMarking = isGrader && !!assign.blindmarking && !assign.revealidentities;

      const [user, offline, status] = await Promise.all([
        isGrader && !this.blindMarking ? CoreUser.getProfile(userId, courseId) : undefined,
        CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(assign.id, userId)),
        AddonModAssign.getSubmissionStatusWithRetry(assign, { userId, isBlind: !!this.blindId }),
        AddonModAssignSubmissionDelegate.whenHandlersUpdated(),
      ]);
      if (load !== this.loads || this.isDestroyed) return; // a later one knows better

      this.assign = assign;
      this.user = user;
      this.hasOffline = !!offline && Object.keys(offline.plugindata).length > 0;
      this.submittedOffline = !!offline?.submitted;
      const from = assign.allowsubmissionsfromdate;
      this.fromDate = from && from >= CoreTimeUtils.timestamp() ? CoreTimeUtils.userDate(from * 1000) : undefined;
      await Promise.all([this.loadAttempt(assign, status), this.loadFeedback(assign, status)]);
    } catch (error) {
      if (load === this.loads && !this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting assigment data.');
    } finally {
      if (load === this.loads) this.loaded = true;
    }
  }

  private async sync(assign: AddonModAssignAssign): Promise<void> {
    const { updated, warnings, gradesBlocked } = await AddonModAssignSync.syncAssign(assign.id);
    if (!updated) return;
    const data: AddonModAssignSyncedEventData = { assignId: assign.id, warnings, gradesBlocked, context: 'submission', submitId: this.userId };
    CoreEvents.trigger(ADDON_MOD_ASSIGN_MANUAL_SYNCED, data, this.siteId);
  }

  private async loadAttempt(assign: AddonModAssignAssign, status: AddonModAssignSubmissionStatus): Promise<void> {
    const attempt = status.lastattempt, submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, attempt);
    const previous = [...status.previousattempts ?? []].sort((first, second) => first.attemptnumber - second.attemptnumber).at(-1);
    this.lastAttempt = attempt;
    this.previousAttempt = previous;
    this.isPreviousAttemptEmpty = AddonModAssignHelper.isSubmissionEmpty(assign, previous?.submission);
    this.userSubmission = submission?.plugins
      ? submission
      : { ...AddonModAssignHelper.createEmptySubmission(), plugins: AddonModAssignHelper.getPluginsEnabled(assign, 'assignsubmission') };

    const { hasOffline, submittedOffline, isGrader } = this;
    this.canSubmit = !isGrader && !submittedOffline && !!attempt && (attempt.cansubmit || (hasOffline && AddonModAssign.canSubmitOffline(assign, status)));
    this.canEdit = !isGrader && !!attempt?.canedit && (!submittedOffline || !assign.submissiondrafts);
    this.currentAttempt = assign.attemptreopenmethod !== Reopen.NONE && submission ? submission.attemptnumber + 1 : 0;
    this.statusBadge = getStatusBadge(assign, attempt, submission, hasOffline || submittedOffline);
    this.gradingBadge = getGradingBadge(attempt?.gradingstatus);
    this.timeLeft = getTimeLeft(assign, submission, status);
    const shown = submission?.status === Status.REOPENED && previous?.submission?.plugins ? previous.submission : submission;
    this.submissionPlugins = shown?.plugins ?? [];

    await Promise.all([this.loadTeam(assign, attempt, submission), this.loadUnsupportedPlugins(this.userSubmission.plugins ?? [])]);
  }

  private async loadTeam(
    assign: AddonModAssignAssign, attempt?: AddonModAssignLastAttempt, submission?: AddonModAssignSubmission,
  ): Promise<void> {
    this.membersToSubmit = [];
    if (!assign.teamsubmission || !attempt) return;

    const hasBegun = !!submission && submission.status !== Status.NEW && !this.blindMarking;
    const memberIds = hasBegun ? attempt.submissiongroupmemberswhoneedtosubmit ?? [] : [];
    const [allowed, members] = await Promise.all([
      attempt.submissiongroup ? CoreGroups.getActivityAllowedGroups(assign.cmid, undefined, this.siteId) : undefined,
      Promise.all(memberIds.map((id) => CoreUser.getProfile(id, this.courseId))),
    ]);
    attempt.submissiongroupname = allowed?.groups?.find(({ id }) => id === attempt.submissiongroup)?.name;
    this.membersToSubmit = members;
  }

  private async loadUnsupportedPlugins(plugins: AddonModAssignPlugin[]): Promise<void> {
    this.unsupportedEditPlugins = await AddonModAssign.getUnsupportedEditPlugins(plugins);
    if (this.unsupportedEditPlugins.length) await this.loadModuleUrl();
  }

  private async loadFeedback(assign: AddonModAssignAssign, { lastattempt, feedback }: AddonModAssignSubmissionStatus): Promise<void> {
    const { userId, courseId } = this, graderId = feedback?.grade?.grader ?? 0;
    const [grader, grading] = await Promise.all([
      graderId > 0 ? CoreUtils.ignoreErrors(CoreUser.getProfile(graderId, courseId)) : undefined,
      this.isGrader ? AddonModAssignGradingForm.load(assign, userId, feedback, lastattempt?.gradingstatus) : undefined,
    ]);
    if (feedback) feedback.advancedgrade = feedback.gradefordisplay.includes('class="advancedgrade"');
    else this.tabs?.selectTab('submission');
    this.grader = grader;
    this.grading = grading;
    this.feedback = feedback;
    if (!grading) return;

    const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt), { maxattempts } = assign;
    const hasAttemptsLeft = !submission || maxattempts === ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS || submission.attemptnumber < maxattempts - 1;
    this.allowAddAttempt = assign.attemptreopenmethod === Reopen.MANUAL && hasAttemptsLeft;
    this.workflowStatus = assign.markingworkflow ? AddonModAssign.getSubmissionGradingStatusTranslationId(lastattempt?.gradingstatus) : undefined;
    if (!feedback?.plugins) {
      this.feedback = { ...AddonModAssignHelper.createEmptyFeedback(), plugins: AddonModAssignHelper.getPluginsEnabled(assign, 'assignfeedback') };
    }

    const isChangedSince = !assign.markingworkflow && !!feedback && feedback.gradeddate < (submission?.timemodified ?? 0);
    if (grading.hasOfflineGrade) this.gradingBadge = { text: 'addon.mod_assign.gradenotsynced', color: '' };
    else if (isChangedSince && lastattempt?.gradingstatus === Grading.GRADED) this.gradingBadge = getGradingBadge(Grading.GRADED_FOLLOWUP_SUBMIT);
    if (!grading.canSave) await this.loadModuleUrl();
  }

  private async loadModuleUrl(): Promise<void> {
    this.moduleUrl ??= (await CoreCourse.getModule(this.moduleId, this.courseId, undefined, true)).url;
  }
}

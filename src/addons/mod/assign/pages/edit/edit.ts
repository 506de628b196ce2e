/*
 * Shows the form in which users edit their submission, and hands the result to `saveEdit`.
 * `ngOnInit` reads the route and starts `load`, which blocks the sync, waits for one that is
 * already running and then fills the fields for the template. `save` and `canLeave` both rely on
 * `hasDataChanged`, which compares the input with the loaded `userSubmission`. Once the work is
 * saved or loading has failed, `forceLeave` lets the page close without a question.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  inject,
  type OnDestroy,
  type OnInit,
  type QueryList,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { isSameVersion } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModAssignSubmissionPluginComponent } from '../../components/submission-plugin/submission-plugin';
import {
  ADDON_MOD_ASSIGN_COMPONENT,
  ADDON_MOD_ASSIGN_STARTED_EVENT,
  ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT,
  ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT,
  AddonModAssignSubmissionStatuses as Status,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSync } from '../../services/assign-sync';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignSubmission,
  AddonModAssignSubmissionSavedEventData,
  AddonModAssignSubmissionStatus,
  AddonModAssignSubmissionStatusOptions,
} from '../../types';
import { saveEdit } from './save';

/** Where users work on their submission. While the page is open, the assignment isn't synced. */
@Component({ selector: 'page-addon-mod-assign-edit', templateUrl: './edit.html', standalone: false })
export class AddonModAssignEditPage implements OnInit, OnDestroy, CanLeave {
  moduleId = 0;
  courseId = 0;
  title = Translate.instant('addon.mod_assign.editsubmission');
  assign?: AddonModAssignAssign;
  userSubmission?: AddonModAssignSubmission;
  /**
   * The statement that has to be accepted before the work is saved. It is only set on assignments without drafts, where
   * saving also submits the work.
   */
  submissionStatement?: string;
  submissionStatementAccepted = false;
  activityInstructions?: string;
  introAttachments: CoreWSFile[] = [];
  /** When the time for a timed attempt is over, in seconds; 0 without a time limit. */
  timeLimitEndTime = 0;
  loaded = false;
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;

  @ViewChild('editSubmissionForm') private form?: ElementRef<HTMLFormElement>;
  @ViewChildren(AddonModAssignSubmissionPluginComponent)
  private plugins?: QueryList<AddonModAssignSubmissionPluginComponent>;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly userId = CoreSites.getCurrentSiteUserId();
  private isBlind = false;
  private hasOffline = false;
  /**
   * Awaited calls go on after the page is gone, so they check this before they touch anything
   * shared.
   */
  private isDestroyed = false;
  private forceLeave = false;
  private isSaving = false;
  private timeUpToast?: HTMLIonToastElement;

  ngOnInit(): void {
    const { route } = this;
    try {
      this.moduleId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.isBlind = !!CoreNavigator.getRouteNumberParam('blindId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      // Nothing is loaded at this point, so `canLeave` finds no change and doesn't ask.
      void CoreNavigator.back();
      return;
    }
    void this.load();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    void this.timeUpToast?.dismiss();
    // `assign` is set right before the sync is blocked, with no wait in between. So a page that
    // has no assignment has no block to release either.
    if (this.assign) CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, this.assign.id, undefined, this.siteId);
  }

  /** To be called before the page is left. Rejects when the user wants to stay. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    if (await this.hasDataChanged()) await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));

    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => this.clearTmpData());
    CoreForms.triggerFormCancelledEvent(this.form?.nativeElement, this.siteId);
    return true;
  }

  async save(): Promise<void> {
    // the user has tapped the button twice
    if (this.isSaving) return;
    const missing = this.plugins?.filter(({ isReady }) => !isReady) ?? [];
    // Only a part that has failed gives an error. While parts are still loading, the tap is
    // ignored and the user can try again.
    if (missing.some(({ hasFailed }) => hasFailed)) void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
    // a part that has not loaded yet would be saved as empty
    if (missing.length) return;
    this.isSaving = true;
    try {
      if (await this.hasDataChanged()) await this.saveSubmission();
      await this.leaveWithoutCheck();
    } catch (error) {
      // A declined question ends up here as well as a refusal by the site. Either way the page
      // isn't left, and the input stays in the form.
      void CoreDomUtils.showErrorModalDefault(error, 'Error saving submission.');
    } finally {
      this.isSaving = false;
    }
  }

  /** The time for the attempt is over. Late work can still be saved. */
  async timeUp(): Promise<void> {
    this.timeUpToast = await CoreDomUtils.showToastWithOptions({
      message: Translate.instant('addon.mod_assign.caneditsubmission'),
      duration: ToastDuration.STICKY,
      buttons: [Translate.instant('core.dismiss')],
      cssClass: 'core-danger-toast',
    });
    // If the page was closed while the toast was being made, `ngOnDestroy` had no toast to dismiss
    // yet, and a sticky one would stay on the screen.
    if (this.isDestroyed) await this.timeUpToast.dismiss();
  }

  private async load(): Promise<void> {
    try {
      const assign = await AddonModAssign.getAssignment(this.courseId, this.moduleId);
      // `ngOnDestroy` has already run in this case, so a block that was set now would never be
      // released.
      if (this.isDestroyed) return;
      this.title = assign.name || this.title;
      this.assign = assign;
      CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, assign.id, undefined, this.siteId);
      // The block comes before this wait. The other way round, a new sync could begin between the
      // end of the running one and the reading of the submission.
      await AddonModAssignSync.waitForSync(assign.id, this.siteId);
      await this.loadSubmission(assign);
      if (!this.isDestroyed) await this.logView(assign);
    } catch (error) {
      // The user is somewhere else by now, so neither the error nor the way back concerns the
      // current page.
      if (this.isDestroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting assigment data.');
      await this.leaveWithoutCheck();
    } finally {
      this.loaded = true;
    }
  }

  private async loadSubmission(assign: AddonModAssignAssign): Promise<void> {
    const options: AddonModAssignSubmissionStatusOptions = {
      userId: this.userId,
      isBlind: this.isBlind,
      cmId: assign.cmid,
    };
    // A failure to read the stored edit counts as having none, while a failure of `readStatus`
    // ends the loading.
    const [{ status: current, isFiltered }, offline] = await Promise.all([
      this.readStatus(assign, options),
      CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(assign.id, this.userId)),
    ]);
    // the request to grade the work may still wait on the device
    if (!current.lastattempt?.canedit || (assign.submissiondrafts && offline?.submitted)) {
      throw new CoreError(
        Translate.instant('core.nopermissions', { $a: Translate.instant('addon.mod_assign.editsubmission') }),
      );
    }

    // This may start the clock of a timed attempt, so it comes after the check that the user can
    // edit at all.
    const status = await this.startIfNeeded(assign, current, options);
    const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    const { assignmentdata } = status;
    // The editor needs texts as they were written, but the instructions are only shown. So they
    // are read once more with the default options, and only if there are any.
    const filtered =
      assignmentdata?.activity && !isFiltered ? await AddonModAssign.getSubmissionStatus(assign.id, options) : status;
    this.activityInstructions = assignmentdata?.activity && filtered.assignmentdata?.activity;
    this.introAttachments = assignmentdata?.attachments?.intro ?? assign.introattachments ?? [];
    this.submissionStatement =
      assign.requiresubmissionstatement && !assign.submissiondrafts ? assign.submissionstatement : undefined;
    this.timeLimitEndTime =
      assign.timelimit && submission?.timestarted ? AddonModAssignHelper.calculateEndTime(assign, submission) : 0;
    // A stored record without plugin data holds no edit, so a new one doesn't have to wait behind
    // it.
    this.hasOffline = !!offline && Object.keys(offline.plugindata).length > 0;
    this.userSubmission = submission;
  }

  /** Reads the submission from the site. Work that can be done offline may also begin with the stored answer. */
  private async readStatus(
    assign: AddonModAssignAssign,
    options: AddonModAssignSubmissionStatusOptions,
  ): Promise<{ status: AddonModAssignSubmissionStatus; isFiltered: boolean }> {
    try {
      return {
        status: await AddonModAssign.getSubmissionStatus(assign.id, { ...options, ...FRESH }),
        isFiltered: false,
      };
    } catch (error) {
      const status = await AddonModAssign.getSubmissionStatus(assign.id, {
        ...options,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, status.lastattempt);
      // When the work can't be done offline, the stored answer is dropped and the user gets the
      // error of the first reading, which tells why the site didn't answer.
      if (!(await AddonModAssignHelper.canEditSubmissionOffline(assign, submission))) throw error;
      return { status, isFiltered: true };
    }
  }

  private async startIfNeeded(
    assign: AddonModAssignAssign,
    status: AddonModAssignSubmissionStatus,
    options: AddonModAssignSubmissionStatusOptions,
  ): Promise<AddonModAssignSubmissionStatus> {
    const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    // Only a timed attempt that hasn't begun is started: one with no submission yet, or with a new
    // or reopened one. A draft on a timed assignment is returned as it is, so opening the form
    // again doesn't start it twice.
    if (!assign.timelimit || (submission && submission.status !== Status.NEW && submission.status !== Status.REOPENED))
      return status;

    try {
      await AddonModAssign.startSubmission(assign.id);
    } catch (error) {
      // a timed attempt that has begun goes on without a connection, as its time runs on
      if (!submission?.timestarted || CoreUtils.isWebServiceError(error)) throw error;
      return status;
    }
    CoreEvents.trigger(ADDON_MOD_ASSIGN_STARTED_EVENT, { assignmentId: assign.id }, this.siteId);
    // The earlier answer doesn't know of the start, and `loadSubmission` needs `timestarted` to
    // calculate the end of the attempt.
    return AddonModAssign.getSubmissionStatus(assign.id, { ...options, ...FRESH });
  }

  private getInputData(): AddonModAssignInputData {
    return this.form ? CoreForms.getDataFromForm(this.form.nativeElement) : {};
  }

  private async hasDataChanged(): Promise<boolean> {
    const { assign, userSubmission } = this;
    if (!assign || !userSubmission) return false;
    // the user can't have changed the parts that have not loaded
    const missing = new Set(this.plugins?.filter(({ isReady }) => !isReady).map(({ plugin }) => plugin?.type));
    const plugins = userSubmission.plugins?.filter(({ type }) => !missing.has(type));
    const modal = await CoreDomUtils.showModalLoading();
    try {
      return await AddonModAssignHelper.hasSubmissionDataChanged(
        assign,
        { ...userSubmission, plugins },
        this.getInputData(),
      );
    } finally {
      await modal.dismiss();
    }
  }

  /**
   * Puts all questions to the user before anything is sent or stored: the statement, the size of
   * the upload, then newer work of the group. Each refusal throws, so `save` keeps the form open
   * and nothing has changed.
   */
  private async saveSubmission(): Promise<void> {
    const { assign, userSubmission: submission, userId, hasOffline } = this;
    const inputData = this.getInputData();
    if (!assign || !submission) return;
    if (this.submissionStatement && !this.submissionStatementAccepted) {
      throw new CoreError(Translate.instant('addon.mod_assign.acceptsubmissionstatement'));
    }

    const counting = await CoreDomUtils.showModalLoading();
    // A size that can't be counted becomes -1 instead of ending the save. Only the work of a team
    // is read again, and not when an edit already waits, as the new one will wait too.
    const [size, seen] = await Promise.all([
      CoreUtils.ignoreErrors(AddonModAssignHelper.getSubmissionSizeForEdit(assign, submission, inputData), -1),
      assign.teamsubmission && !hasOffline ? this.readAgain(assign, submission) : submission,
    ]);
    // Closed before the next steps, as these may ask the user something.
    await counting.dismiss();
    await CoreFileUploaderHelper.confirmUploadFile(size, true, true);
    // A newer time alone is no reason to ask. If the form began with time 100 and the site now has
    // 160, the question comes only when the contents differ too; with 100 on both sides they
    // aren't even compared.
    if (seen && seen.timemodified !== submission.timemodified && !isSameVersion(seen.plugins, submission.plugins)) {
      await CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_assign.warningsubmissionmodified'),
        undefined,
        Translate.instant('core.save'),
      );
    }
    // An edit must not overtake one that waits on the device. When `seen` is undefined, `saveEdit`
    // takes the submission with which the form has begun in its place, so the sync compares with
    // that.
    const mustWait = hasOffline || !seen;

    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const place = await saveEdit({ assign, submission, seen, inputData, userId, mustWait, siteId: this.siteId });
      // No event is triggered, as nothing was saved, but `save` still closes the page afterwards.
      if (place === 'nowhere') return;

      // who goes back while the dialog closes has nothing to lose any more
      this.forceLeave = true;
      // From here on `canLeave` returns early and doesn't register this cleaning any more, so it
      // has to be done now.
      this.clearTmpData();
      if (place === 'site') CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'assign' });
      CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, place === 'site', this.siteId);
      const data: AddonModAssignSubmissionSavedEventData = {
        assignmentId: assign.id,
        submissionId: submission.id,
        userId,
      };
      CoreEvents.trigger(ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT, data, this.siteId);
      // Without drafts, saving also submits the work. The event is triggered even if the edit is
      // still on the device.
      if (!assign.submissiondrafts) CoreEvents.trigger(ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT, data, this.siteId);
    } finally {
      await modal.dismiss();
    }
  }

  /**
   * Another member of the group may have written something since the form was opened. Answers nothing when the site
   * doesn't tell: then the edit has to wait, and its sync compares it.
   */
  private async readAgain(
    assign: AddonModAssignAssign,
    begun: AddonModAssignSubmission,
  ): Promise<AddonModAssignSubmission | undefined> {
    const options = { userId: this.userId, isBlind: this.isBlind, cmId: assign.cmid, ...FRESH };
    try {
      const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, options);
      // An attempt without a submission counts as unchanged, so the edit can still be sent.
      return AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt) ?? begun;
    } catch (error) {
      // With a web service error the site did answer, so the save goes on and the site decides
      // about it. Any other error means that the state of the site is unknown.
      return CoreUtils.isWebServiceError(error) ? begun : undefined;
    }
  }

  private clearTmpData(): void {
    if (this.assign)
      AddonModAssignHelper.clearSubmissionPluginTmpData(this.assign, this.userSubmission, this.getInputData());
  }

  private async leaveWithoutCheck(): Promise<void> {
    // Has to be set before navigating, as `canLeave` would otherwise ask about changes on the way
    // out.
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private async logView({ id, name }: AddonModAssignAssign): Promise<void> {
    const subpage = Translate.instant('addon.mod_assign.editsubmission');
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_assign_save_submission',
      name: Translate.instant('addon.mod_assign.subpagetitle', { contextname: name, subpage }),
      data: { id, category: 'assign' },
      url: `/mod/assign/view.php?action=editsubmission&id=${this.moduleId}`,
    });
  }
}

/** Options for the texts as they were written, which the editor needs. */
const FRESH = { readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN };

/*
 * Runs the main view of a workshop, from loading its data to refreshing it when something changes.
 * fetchContent loads the workshop, syncs if asked, then reads access, phases and offline work into
 * fields; setPhaseInfo reads those fields to decide what the current phase shows and loads that.
 * The report has its own path through gotoSubmissionsPage, which group and page changes use as
 * well. Offline submissions are shared state: they are merged into the report's rows and into the
 * user's own submission, so they must be in place before either is loaded. Events about this
 * workshop lead back to a refresh.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { type Subscription } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { toReportRow } from '../../classes/report-row';
import { addTaskLinks } from '../../classes/user-plan';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  ADDON_MOD_WORKSHOP_PAGE_NAME,
  ADDON_MOD_WORKSHOP_PER_PAGE,
  ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
  AddonModWorkshopPhase as Phase,
} from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline, type AddonModWorkshopOfflineSubmission } from '../../services/workshop-offline';
import { AddonModWorkshopSync } from '../../services/workshop-sync';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopGrades,
  AddonModWorkshopPhases,
  AddonModWorkshopPhaseTask,
  AddonModWorkshopSubmissionData,
  AddonModWorkshopSyncResult,
  AddonModWorkshopWorkshop,
} from '../../types';
import { AddonModWorkshopPhaseInfoComponent } from '../phase-info/phase-info';

/** A workshop: what there is to do in its phase, and what people have done. */
@Component({
  selector: 'addon-mod-workshop-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModWorkshopIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  override component = ADDON_MOD_WORKSHOP_COMPONENT;
  // the template shows the description in another place
  override displayDescription = false;
  protected override pluginName = 'workshop';
  protected override syncEventName = ADDON_MOD_WORKSHOP_AUTO_SYNCED;

  /**
   * A template reaches only members of its class, so the enum needs a field here.
   */
  readonly Phase = Phase;
  workshop?: AddonModWorkshopWorkshop;
  access?: AddonModWorkshopAccess;
  phases?: AddonModWorkshopPhases;
  groupInfo: CoreGroupInfo = {
    groups: [],
    separateGroups: false,
    visibleGroups: false,
    defaultGroupId: 0,
    canAccessAllGroups: false,
  };
  /** Page of the report, from 0. */
  page = 0;
  hasNextPage = false;
  /** Rows of the report. */
  grades: AddonModWorkshopSubmissionData[] = [];
  /** The user's own. */
  submission?: AddonModWorkshopSubmissionData;
  /** What the user has to assess; nothing before that is known. */
  assessments?: AddonModWorkshopAssessment[];
  /**
   * Tells a failed load apart from one that is still going on, as assessments may be undefined in
   * both cases.
   */
  hasAssessmentsFailed = false;
  publishedSubmissions: AddonModWorkshopSubmissionData[] = [];
  userGrades?: AddonModWorkshopGrades;
  canSubmit = false;
  canAssess = false;

  /**
   * Set by fetchContent before setPhaseInfo runs, and read through getActionsOn.
   */
  private offlineSubmissions: AddonModWorkshopOfflineSubmission[] = [];
  private observers: CoreEventObserver[] = [];
  private resumeSubscription?: Subscription;
  /**
   * True while a refresh is waiting to start, so that several events in a row lead to a single
   * one.
   */
  private isAboutToRefresh = false;

  /** Whether the user can hand in, or change what is there, right now. */
  get showSubmit(): boolean {
    // Which right counts depends on what exists: with a submission it is the right to modify,
    // without one the right to create.
    const { canSubmit, submission, access } = this;
    return canSubmit && !!(submission ? access?.modifyingsubmissionallowed : access?.creatingsubmissionallowed);
  }

  get usesGroups(): boolean {
    return this.groupInfo.separateGroups || this.groupInfo.visibleGroups;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.observers = [ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED, ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED].map((name) =>
      CoreEvents.on(name, (data: { workshopId: number }) => void this.eventReceived(data), this.siteId),
    );
    this.resumeSubscription = CorePlatform.resume.subscribe(() => void this.showLoadingAndRefresh(true));
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // These observers and the subscription below would otherwise keep calling a component that is
    // gone.
    this.observers.forEach((observer) => observer.off());
    this.resumeSubscription?.unsubscribe();
  }

  /** Shows a page of the report. */
  async gotoSubmissionsPage(page: number): Promise<void> {
    // The group is remembered before the requests, to be compared with the field once they are
    // done.
    const {
      workshop,
      group,
      module: { id: cmId },
    } = this;
    if (!workshop) return;
    // No field is set until everything has loaded. A rejection therefore leaves page and rows as
    // they were, which changeGroup and changePage count on.
    const { grades = [], totalcount } = await AddonModWorkshop.getGradesReport(workshop.id, {
      groupId: group,
      page,
      cmId,
    });
    const rows = await Promise.all(
      grades.map((row) => {
        // A row may have no submission; it has no id then, and gets an empty list of offline
        // actions.
        const submission = toReportRow(row, workshop);
        return AddonModWorkshopHelper.applyOfflineData(
          submission,
          submission.id ? this.getActionsOn(submission.id) : [],
        );
      }),
    );
    // the user has chosen another one meanwhile
    if (group !== this.group) return;

    this.page = page;
    // A full page alone doesn't prove that more follows. With 10 rows a page and a total of 25,
    // pages 0 and 1 have a next one (10 < 25, 20 < 25), and page 2 with its 5 rows has none. With
    // a total of 20, page 1 is full but 20 < 20 is false.
    this.hasNextPage =
      grades.length >= ADDON_MOD_WORKSHOP_PER_PAGE && (page + 1) * ADDON_MOD_WORKSHOP_PER_PAGE < totalcount;
    this.grades = rows;
  }

  async setGroup(groupId: number): Promise<void> {
    // Set before the call, which reads the group from the field. The report starts again at page
    // 0, since another group may have fewer pages.
    this.group = groupId;
    await this.gotoSubmissionsPage(0);
  }

  /**
   * The user has chosen a group. When it can't be loaded, the rows stay as they were, with the name of their own group.
   */
  async changeGroup(groupId: number): Promise<void> {
    const { group: before } = this;
    try {
      await this.setGroup(groupId);
    } catch (error) {
      // Goes back only if the failed group is still the chosen one; a choice made in the meantime
      // stays.
      if (this.group === groupId) this.group = before;
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true);
    }
  }

  /** The user goes through the report. */
  async changePage(step: number, report: HTMLElement): Promise<void> {
    // The page moves by the step, so 1 leads from page 0 to page 1. After a failure the old rows
    // remain and nothing scrolls.
    if (await CoreUtils.promiseWorks(this.gotoSubmissionsPage(this.page + step))) await CoreDom.scrollToElement(report);
  }

  async gotoSubmit(): Promise<void> {
    const { showSubmit, courseId, module, access, submission } = this;
    if (!showSubmit) return;
    // Without a submission the path carries 0 in place of an id, as in "/0/edit".
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${courseId}/${module.id}/${submission?.id ?? 0}/edit`,
      {
        params: { module, access },
      },
    );
  }

  async runTask({ code, link }: AddonModWorkshopPhaseTask): Promise<void> {
    // Handing in stays within the app, and gotoSubmit checks once more whether it is allowed. A
    // task with neither this code nor a link does nothing.
    if (code === 'submit') await this.gotoSubmit();
    else if (link) void CoreUtils.openInBrowser(link);
  }

  async viewPhaseInfo(): Promise<void> {
    const { phases, workshop, module, showSubmit } = this;
    if (!phases || !workshop) return;
    // The phases are keyed by their numbers, and Object.values lists such keys in ascending order,
    // so the dialog gets them from setup (10) to closed (50).
    const wantsToSubmit = await CoreDomUtils.openModal<boolean>({
      component: AddonModWorkshopPhaseInfoComponent,
      componentProps: {
        phases: Object.values(phases),
        workshopPhase: workshop.phase,
        externalUrl: module.url,
        showSubmit,
      },
    });
    // The dialog hands over true only for the submit task; its close button passes no value.
    if (wantsToSubmit) await this.gotoSubmit();
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const { courseId, module } = this;
    const options = { cmId: module.id };
    // Everything below needs the id of the workshop, and sync reads the field, so this comes
    // first.
    const workshop = (this.workshop = await AddonModWorkshop.getWorkshop(courseId, module.id));
    this.description = workshop.intro;
    this.dataRetrieved.emit(workshop);
    // Syncing comes before the reads below, so that work sent now shows up as the site's data and
    // no longer as waiting on the device.
    if (sync) await this.syncActivity(showErrors);
    await AddonModWorkshopSync.showSyncWarnings(workshop.id);

    const [access, phases, offlineSubmissions, hasOffline] = await Promise.all([
      AddonModWorkshop.getWorkshopAccessInformation(workshop.id, options),
      AddonModWorkshop.getUserPlanPhases(workshop.id, options),
      AddonModWorkshopOffline.getSubmissions(workshop.id),
      AddonModWorkshopOffline.hasWorkshopOfflineData(workshop.id),
    ]);
    // The group has to be settled before setPhaseInfo, because the report is requested for the
    // group in the field.
    if (access.canviewallsubmissions) {
      this.groupInfo = await CoreGroups.getActivityGroupInfo(workshop.coursemodule);
      this.group = CoreGroups.validateGroupId(this.group, this.groupInfo);
    }
    // Only the current phase gets its links here; the phase info dialog adds them to the phases it
    // is given.
    addTaskLinks(phases[workshop.phase], module.url ?? '');
    // setPhaseInfo takes no arguments and works from these fields, so they are assigned before the
    // call.
    Object.assign(this, { access, phases, offlineSubmissions, hasOffline });
    await this.setPhaseInfo();
  }

  /** Works out what the phase shows, and loads it. */
  async setPhaseInfo(): Promise<void> {
    const { workshop, access, phases } = this;
    if (!workshop || !access || !phases) return;
    const { phase } = workshop;
    // The tasks of the submission phase are passed on whatever the current phase is.
    this.canSubmit = AddonModWorkshopHelper.canSubmit(workshop, access, phases[Phase.PHASE_SUBMISSION].tasks);
    this.canAssess = phase >= Phase.PHASE_ASSESSMENT && AddonModWorkshopHelper.canAssess(workshop, access);
    this.hasAssessmentsFailed = false;
    // Started but not awaited here, so that slow assessments don't hold up the rest unless the
    // published submissions need them.
    const assessments = this.canAssess ? this.loadAssessments(workshop) : Promise.resolve();
    // Sets the flag and keeps a failure from going unhandled. The promise itself still rejects for
    // getPublishedSubmissions, which awaits it.
    assessments.catch(() => {
      this.hasAssessmentsFailed = true;
    });
    // Published submissions list the user's own assessments of them, so in the closed phase their
    // load has to wait for these.
    const canWait = phase === Phase.PHASE_CLOSED && access.canviewpublishedsubmissions;

    // The fourth promise has no name on the left, as gotoSubmissionsPage sets its fields itself.
    // On a refresh it loads the page the user was on, not the first one.
    const [submission, userGrades, publishedSubmissions] = await Promise.all([
      this.canSubmit ? this.getOwnSubmission(workshop) : undefined,
      phase === Phase.PHASE_CLOSED ? AddonModWorkshop.getGrades(workshop.id, { cmId: this.module.id }) : undefined,
      // otherwise, the submissions appear as soon as they are loaded
      canWait ? this.getPublishedSubmissions(workshop, assessments) : [],
      access.canviewallsubmissions && phase >= Phase.PHASE_SUBMISSION && this.gotoSubmissionsPage(this.page),
    ]);
    // An answer with neither of the two grade texts counts as no grades at all.
    const hasGrades = !!userGrades?.submissionlongstrgrade || !!userGrades?.assessmentlongstrgrade;
    Object.assign(this, { submission, publishedSubmissions, userGrades: hasGrades ? userGrades : undefined });
  }

  protected override async invalidateContent(): Promise<void> {
    const { workshop, access, courseId } = this;
    // Before the first load there is no workshop, and only the data of the course is dropped.
    // Group info is dropped just for those for whom fetchContent loads it.
    await CoreUtils.allPromises([
      AddonModWorkshop.invalidateWorkshopData(courseId),
      workshop && AddonModWorkshop.invalidateWorkshopWSData(workshop.id),
      workshop && access?.canviewallsubmissions && CoreGroups.invalidateActivityGroupInfo(workshop.coursemodule),
    ]);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.workshop) return;
    // A failed log is ignored, so the analytics event is sent all the same.
    await CoreUtils.ignoreErrors(AddonModWorkshop.logView(this.workshop.id));
    await this.analyticsLogEvent('mod_workshop_view_workshop');
  }

  protected override async sync(): Promise<AddonModWorkshopSyncResult> {
    // fetchContent sets the workshop before it syncs, so this is reached only by a call that comes
    // too early.
    if (!this.workshop) throw new CoreError('Cannot sync without a workshop.');
    return AddonModWorkshopSync.syncWorkshop(this.workshop.id);
  }

  protected override autoSyncEventReceived(data: { workshopId: number }): void {
    void this.eventReceived(data);
  }

  /** Something has changed elsewhere in the app. */
  private async eventReceived({ workshopId }: { workshopId: number }): Promise<void> {
    // The events tell of any workshop on the site. Until this one has loaded its id is undefined,
    // and no event matches.
    if (workshopId !== this.workshop?.id) return;
    this.checkCompletion();
    // Completion is checked for each event, but one waiting refresh is enough for all of them.
    if (this.isAboutToRefresh) return;

    this.isAboutToRefresh = this.showLoading = true;
    await this.whenEditorIsGone(workshopId);
    // Cleared before the refresh starts, so that an event during the refresh brings about another
    // one and its change isn't missed.
    this.isAboutToRefresh = false;
    if (!this.isDestroyed) await this.showLoadingAndRefresh(true);
  }

  private getActionsOn(submissionId: number, isOwn = false): AddonModWorkshopOfflineSubmission[] {
    return AddonModWorkshopHelper.getActionsOn(submissionId, this.offlineSubmissions, isOwn);
  }

  private async getOwnSubmission({
    id,
  }: AddonModWorkshopWorkshop): Promise<AddonModWorkshopSubmissionData | undefined> {
    const submission = await AddonModWorkshopHelper.getUserSubmission(id, { cmId: this.module.id });
    // With nothing on the site the actions are looked up under id 0, so that offline work can be
    // applied even when there is no submission yet.
    return AddonModWorkshopHelper.applyOfflineData(submission, this.getActionsOn(submission?.id ?? 0, true));
  }

  private async loadAssessments({ id, strategy }: AddonModWorkshopWorkshop): Promise<void> {
    const [assessments, stored] = await Promise.all([
      AddonModWorkshopHelper.getReviewerAssessments(id, { cmId: this.module.id }),
      AddonModWorkshopOffline.getAssessments(id),
    ]);
    const offlineIds = new Set(stored.map(({ assessmentid }) => assessmentid));
    // Each assessment is copied, which leaves the helper's objects untouched, and gets the
    // strategy of the workshop and a mark if the device holds a change of it.
    this.assessments = assessments.map((assessment) => ({
      ...assessment,
      strategy,
      offline: offlineIds.has(assessment.id),
    }));
  }

  /** What everybody may see in the end, with what the user has said of it. */
  private async getPublishedSubmissions(
    workshop: AddonModWorkshopWorkshop,
    assessments: Promise<void>,
  ): Promise<AddonModWorkshopSubmissionData[]> {
    // The promise gives no value but fills the assessments field. Read any earlier, the field
    // could be empty or left from the load before.
    await assessments;
    const own = this.assessments ?? [];
    const submissions = await AddonModWorkshop.getSubmissions(workshop.id, { cmId: this.module.id });
    // For a submission with id 7, reviewedby gets the user's assessments whose submissionid is 7,
    // with their grades converted; it is an empty list if there are none.
    return submissions
      .filter(({ published }) => published)
      .map((submission) => ({
        ...submission,
        reviewedby: own
          .filter(({ submissionid }) => submissionid === submission.id)
          .map((assessment) => AddonModWorkshopHelper.realGradeValue(workshop, assessment)),
      }));
  }
}

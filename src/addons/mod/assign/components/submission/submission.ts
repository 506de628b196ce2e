import {
  Component,
  EventEmitter,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  QueryList,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import type { CoreTabInfo } from '@/core/classes/tabs-base';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreGrades } from '@/core/features/grades/services/grades';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED,
  ADDON_MOD_ASSIGN_COMPONENT,
  ADDON_MOD_ASSIGN_GRADED_EVENT,
  ADDON_MOD_ASSIGN_MANUAL_SYNCED,
  ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignSync } from '../../services/assign-sync';
import { hidesNames } from '../../services/assign/states';
import type {
  AddonModAssignAssign,
  AddonModAssignSubmissionSavedEventData,
  AddonModAssignSyncedEventData,
} from '../../types';
import { AddonModAssignSubmissionPluginComponent } from '../submission-plugin/submission-plugin';
import { type AddonModAssignAttempt, loadAttempt } from './attempt';
import { AddonModAssignGrade } from './grade';

/**
 * A submission: the user's own or, for teachers, that of somebody else with its grade. The buttons for the submission
 * are in `addon-mod-assign-submission-controls`, which belongs to the footer of the page.
 */
@Component({
  selector: 'addon-mod-assign-submission',
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
  standalone: false,
})
export class AddonModAssignSubmissionComponent implements OnInit, OnDestroy {
  @Input() courseId!: number;
  @Input() moduleId!: number;
  /** Id of the user whose submission a teacher looks at. */
  @Input() submitId?: number;
  /** The number that stands for that user while names are hidden. */
  @Input() blindId?: number;
  /** Emits when the submission could not be loaded and the user taps "try again", which reads the whole page again. */
  @Output() readonly retry = new EventEmitter<CoreRefresher>();

  loaded = false;
  selectedTab = 'submission';

  assign?: AddonModAssignAssign;
  attempt?: AddonModAssignAttempt;
  grade?: AddonModAssignGrade;
  /** Whose submission it is, when it is not the user's own and names can be seen. */
  user?: CoreUserProfile;
  blindMarking = false;
  /** The date from which people can submit. */
  fromDate?: string;
  /** Address of the assignment on the site, where people can do what the app can't. */
  moduleUrl?: string;

  readonly siteId = CoreSites.getCurrentSiteId();
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** Since this release, sites send the dates with the activity, and the page shows them above. */
  readonly showDates = !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.11');

  @ViewChild(CoreTabsComponent) private tabs?: CoreTabsComponent;
  @ViewChildren(AddonModAssignSubmissionPluginComponent)
  private plugins?: QueryList<AddonModAssignSubmissionPluginComponent>;

  private isDestroyed = false;
  private loads = 0;
  private readonly syncObserver = CoreEvents.onMultiple(
    [ADDON_MOD_ASSIGN_AUTO_SYNCED, ADDON_MOD_ASSIGN_MANUAL_SYNCED],
    (data) => void this.onSynced(data as AddonModAssignSyncedEventData),
    this.siteId,
  );

  /** Whether a teacher looks at somebody's work. */
  get isGrader(): boolean {
    return !!this.submitId;
  }

  /** Whether there is anything that the user can do with the submission. */
  get hasControls(): boolean {
    return this.loaded && this.selectedTab === 'submission' && !!(this.attempt?.canEdit || this.attempt?.canSubmit);
  }

  get userId(): number {
    return this.submitId || this.currentUserId;
  }

  /** The number of the attempt, and how many there may be. */
  get attempts(): { current: number; total: number | string } {
    const total = this.assign?.maxattempts ?? 0;
    const isUnlimited = total === ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS;
    return {
      current: this.attempt?.currentAttempt ?? 0,
      total: isUnlimited ? Translate.instant('addon.mod_assign.unlimitedattempts') : total,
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

  /** @param sync Whether to send changes that are stored on the device first. */
  async invalidateAndRefresh(sync = false): Promise<void> {
    this.loaded = false;
    const { assign, courseId, moduleId, userId } = this;
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModAssign.invalidateAssignmentData(courseId),
      ...(assign
        ? [
            AddonModAssign.invalidateSubmissionStatusData(assign.id, userId, undefined, !!this.blindId),
            AddonModAssign.invalidateAssignmentUserMappingsData(assign.id),
            AddonModAssign.invalidateListParticipantsData(assign.id),
            AddonModAssign.invalidateAssignmentGradesData(assign.id),
          ]
        : []),
      CoreGrades.invalidateAllCourseGradesData(courseId),
      CoreCourse.invalidateModule(moduleId),
      ...(this.plugins?.map((plugin) => plugin.invalidate()) ?? []),
    ]);
    await this.loadData(sync);
  }

  tabSelected({ id = 'submission' }: CoreTabInfo): void {
    this.selectedTab = id;
    this.setGradeSyncBlocked(id === 'grade');
  }

  /** To be called when the time of the attempt is over. */
  timeUp(): void {
    if (this.attempt) this.attempt.timeLeft = { ...this.attempt.timeLeft, isOver: true };
  }

  showAdvancedGrade(): void {
    const { advancedgrade, gradefordisplay = '' } = this.grade?.feedback ?? {};
    if (!advancedgrade) return;
    void CoreTextUtils.viewText(Translate.instant('core.grades.grade'), gradefordisplay, {
      component: ADDON_MOD_ASSIGN_COMPONENT,
      componentId: this.moduleId,
    });
  }

  /** To be called before the page is left. Rejects when the teacher wants to stay. */
  async canLeave(): Promise<boolean> {
    if (await this.hasDataToSave()) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
      await this.grade?.discardDrafts();
      // Another tab of the app may only hide the page. A page beside a list doesn't hear when it is back.
      this.loaded = false;
      void this.loadData();
    }
    return true;
  }

  /** Saves the grade, if there is something to save. */
  async submitGrade(): Promise<void> {
    const { assign, grade } = this;
    if (!assign || !grade?.form || !(await this.hasDataToSave(true))) return;

    const value = grade.form.getValue();
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    // if the site refuses the grade, it stays in the form, so that the teacher can correct it
    let nextTab = 'grade';
    try {
      const pluginData = await grade.getPluginData();
      try {
        await grade.send(grade.form, value, pluginData);
        nextTab = 'submission';
        void this.invalidateAndRefresh(true);
      } finally {
        const data: AddonModAssignSubmissionSavedEventData = {
          assignmentId: assign.id,
          submissionId: this.userId,
          userId: this.currentUserId,
        };
        CoreEvents.trigger(ADDON_MOD_ASSIGN_GRADED_EVENT, data, this.siteId);
      }
    } finally {
      this.tabs?.selectTab(nextTab);
      await modal.dismiss();
    }
  }

  private async hasDataToSave(isSaving?: boolean): Promise<boolean> {
    return this.loaded && !!(await this.grade?.hasDataToSave(isSaving));
  }

  /** While a teacher works on a grade, the sync must not send an older one that waits on the device. */
  private setGradeSyncBlocked(block: boolean): void {
    if (this.isDestroyed || !this.assign || !this.grade?.form) return;
    const id = AddonModAssignSync.getGradeSyncId(this.assign.id, this.userId);
    if (block) CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, id, undefined, this.siteId);
    else CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, id, undefined, this.siteId);
  }

  private async onSynced({ gradesBlocked, context, submitId }: AddonModAssignSyncedEventData): Promise<void> {
    const isOwnSync = context === 'submission' && submitId === this.userId;
    if (!this.loaded || !this.grade?.form || gradesBlocked.includes(this.userId) || isOwnSync) return;
    if (!(await this.hasDataToSave()) && !this.isDestroyed) await this.invalidateAndRefresh();
  }

  private async loadData(sync = false): Promise<void> {
    const load = ++this.loads;
    try {
      const { courseId, moduleId, userId, isGrader } = this;
      const assign = await AddonModAssign.getAssignment(courseId, moduleId);
      if (sync && isGrader)
        await AddonModAssignSync.syncForPage(assign.id, { context: 'submission', submitId: userId });

      const blindMarking = isGrader && hidesNames(assign);
      const [user, status] = await Promise.all([
        isGrader && !blindMarking ? CoreUser.getProfile(userId, courseId) : undefined,
        AddonModAssign.getSubmissionStatusWithRetry(assign, { userId, isBlind: !!this.blindId }),
      ]);
      const [attempt, grade] = await Promise.all([
        loadAttempt(assign, status, { userId, isGrader, blindMarking }),
        AddonModAssignGrade.load(assign, userId, status, isGrader),
      ]);
      const needsBrowser = attempt.unsupportedEditPlugins.length > 0 || grade.form?.canSave === false;
      const moduleUrl = needsBrowser
        ? (this.moduleUrl ?? (await CoreCourse.getModule(moduleId, courseId, undefined, true)).url)
        : undefined;
      if (load !== this.loads || this.isDestroyed) return; // a later load has begun, and its result counts

      const from = assign.allowsubmissionsfromdate;
      const isAhead = from > 0 && from >= CoreSiteClock.timestamp();
      this.assign = assign;
      this.attempt = attempt;
      this.grade = grade;
      this.user = user;
      this.blindMarking = blindMarking;
      this.moduleUrl = moduleUrl;
      this.fromDate = isAhead ? CoreTimeUtils.userDate(from * 1000) : undefined;
      if (!status.feedback) this.tabs?.selectTab('submission');
    } catch (error) {
      if (load === this.loads && !this.isDestroyed)
        void CoreDomUtils.showErrorModalDefault(error, 'Error getting assigment data.');
    } finally {
      if (load === this.loads) this.loaded = true;
    }
  }
}

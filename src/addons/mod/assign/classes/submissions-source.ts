/*
 * Loads the submissions of one assignment and turns them into list rows with status texts and
 * colours. The assignment has to be loaded first: that step stores the assignment, the raw
 * submissions and the groups in fields, and then asks for a reload. Building the rows reads those
 * fields and throws if there is no assignment. The rows are filtered by the selected status, then
 * given a grading status from the marking workflow or from grade times, and marked when a newer
 * grade waits on the device.
 */
import { CoreError } from '@/core/classes/errors/error';
import {
  CoreRoutedItemsManagerSource,
  type CoreItemsPage,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import {
  AddonModAssignGradingStatuses as Grading,
  AddonModAssignSubmissionsFilter as Filter,
  AddonModAssignSubmissionStatuses as Status,
} from '../constants';
import { AddonModAssign } from '../services/assign';
import { AddonModAssignHelper } from '../services/assign-helper';
import { AddonModAssignOffline } from '../services/assign-offline';
import { AddonModAssignSync } from '../services/assign-sync';
import type {
  AddonModAssignAssign,
  AddonModAssignGrade,
  AddonModAssignSubmission,
  AddonModAssignSubmissionForList,
  AddonModAssignSubmissionFormatted,
} from '../types';

/** The submissions to an assignment, as the list shows them and a teacher swipes through them. */
export class AddonModAssignSubmissionsSource extends CoreRoutedItemsManagerSource<AddonModAssignSubmissionForList> {
  groupId = 0;
  groupInfo: CoreGroupInfo = {
    groups: [],
    separateGroups: false,
    visibleGroups: false,
    defaultGroupId: 0,
    canAccessAllGroups: false,
  };
  /**
   * Unset until loadAssignment has fetched it, and loadPageItems throws as long as it is missing.
   */
  assign?: AddonModAssignAssign;
  /** Whether everybody who is listed stays, so that no row moves under a finger. */
  keepsListed = false;
  /**
   * The submissions as fetched, before the group and the status filter are applied. They are kept
   * because the rows are built from them and getWorkflowStatus looks up members' own records here.
   */
  private submissions: AddonModAssignSubmission[] = [];

  constructor(
    readonly COURSE_ID: number,
    readonly MODULE_ID: number,
    readonly SELECTED_STATUS?: Filter,
  ) {
    super();
  }

  /**
   * The filter is part of the id, so lists with different filters don't share one. Course 3 and
   * module 40 without a filter give "submissions-3-40-__empty__". The group isn't part of it,
   * since it can change during the life of a source.
   */
  static getSourceId(courseId: number, moduleId: number, selectedStatus?: Filter): string {
    return `submissions-${courseId}-${moduleId}-${selectedStatus ?? '__empty__'}`;
  }

  override getItemPath({ submitid }: AddonModAssignSubmissionForList): string {
    return String(submitid);
  }

  override getItemQueryParams({ blindid }: AddonModAssignSubmissionForList): CoreNavigationParams {
    return { blindId: blindid, groupId: this.groupId, selectedStatus: this.SELECTED_STATUS };
  }

  /** @param sync Whether to send the work that waits on the device first. */
  async loadAssignment(sync = false): Promise<void> {
    const assign = await AddonModAssign.getAssignment(this.COURSE_ID, this.MODULE_ID);
    this.assign = assign;
    // This has to come before the submissions are requested, so that work sent from the device can
    // be among them.
    if (sync) await AddonModAssignSync.syncForPage(assign.id, { context: 'submission-list' });

    const { canviewsubmissions, submissions = [] } = await AddonModAssign.getSubmissions(assign.id, {
      cmId: assign.cmid,
    });
    // If this throws, assign is already set, but the submissions and groups keep their former
    // values.
    if (!canviewsubmissions) throw new CoreError('Cannot view submissions.');
    this.submissions = submissions;
    this.groupInfo = await CoreGroups.getActivityGroupInfo(assign.cmid);
    // The group has to be settled before the reload, because loadPageItems passes it on when it
    // asks for the user data.
    this.groupId = CoreGroups.validateGroupId(this.groupId, this.groupInfo);
    await this.reload();
  }

  async invalidateCache(): Promise<void> {
    // Without a loaded assignment there is no id for the other calls, so only the assignment data
    // of the course is invalidated.
    const id = this.assign?.id;
    await Promise.all([
      AddonModAssign.invalidateAssignmentData(this.COURSE_ID),
      ...(id === undefined
        ? []
        : [
            AddonModAssign.invalidateAllSubmissionData(id),
            AddonModAssign.invalidateAssignmentUserMappingsData(id),
            AddonModAssign.invalidateAssignmentGradesData(id),
            AddonModAssign.invalidateListParticipantsData(id),
          ]),
    ]);
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<AddonModAssignSubmissionForList>> {
    const { assign } = this;
    if (!assign) throw new CoreError("Can't load submissions without assignment");

    // With a marking workflow the status comes from the workflow state, so no grades are
    // requested. Failing to read the offline grades counts as having none, while a failure of the
    // other two makes the whole load fail.
    const [all, grades, offlineGrades] = await Promise.all([
      AddonModAssignHelper.getSubmissionsUserData(assign, this.submissions, this.groupId),
      assign.markingworkflow ? [] : AddonModAssign.getAssignmentGrades(assign.id, { cmId: assign.cmid }),
      CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissionsGrade(assign.id), []),
    ]);
    const shown = await this.filter(all, assign);
    const gradeTimes = getNewestGradeTimes(grades);
    const offlineTimes = new Map(offlineGrades.map(({ userid, timemodified }) => [userid, timemodified]));
    return {
      items: shown.map((submission) => {
        // Without a workflow, a usable grade decides the status, and the status that came with the
        // submission is the fallback.
        const status = assign.markingworkflow
          ? this.getWorkflowStatus(assign, submission)
          : (getStatusOfGrade(submission, gradeTimes.get(submission.submitid)) ?? submission.gradingstatus);
        // An offline grade counts as not synced only if it is newer than the submission: 500
        // against 400 does, 300 against 400 doesn't. A user without an offline grade is compared
        // as 0.
        return describe(submission, status, (offlineTimes.get(submission.submitid) ?? 0) > submission.timemodified);
      }),
    };
  }

  private async filter(
    all: AddonModAssignSubmissionFormatted[],
    { id }: AddonModAssignAssign,
  ): Promise<AddonModAssignSubmissionFormatted[]> {
    if (!this.SELECTED_STATUS) return all;
    // With keepsListed on, the rows shown now stay even if they no longer match the filter, for
    // example after being graded. Before the first load there are no items, and the set is empty.
    const kept = new Set(this.keepsListed ? this.items?.map(({ submitid }) => submitid) : []);
    if (this.SELECTED_STATUS === Filter.NEED_GRADING) {
      // Promise.all keeps the order of its input, so needGrading[index] below belongs to the
      // submission at the same index. Kept rows skip the check.
      const needGrading = await Promise.all(
        all.map(
          (submission) => kept.has(submission.submitid) || AddonModAssign.needsSubmissionToBeGraded(submission, id),
        ),
      );
      return all.filter((_, index) => needGrading[index]).map((submission) => ({ ...submission, needsGrading: true }));
    }
    // Any filter other than NEED_GRADING and DRAFT ends up here as SUBMITTED.
    const status = this.SELECTED_STATUS === Filter.DRAFT ? Status.DRAFT : Status.SUBMITTED;
    return all.filter((submission) => submission.status === status || kept.has(submission.submitid));
  }

  /** The members of a group share one submission, but each of them has a state of their own in the marking workflow. */
  private getWorkflowStatus(
    { teamsubmission }: AddonModAssignAssign,
    { userid, gradingstatus }: AddonModAssignSubmissionFormatted,
  ): string | undefined {
    const own = teamsubmission ? this.submissions.find((submission) => submission.userid === userid) : undefined;
    // An empty state counts as missing too, so the state of the shared submission is used when the
    // member has none.
    return own?.gradingstatus || gradingstatus;
  }
}

/** When each user was graded last. */
function getNewestGradeTimes(grades: AddonModAssignGrade[]): Map<number, number> {
  // Negative and unreadable grades are dropped. The rest is sorted from old to new, because a Map
  // keeps the last value for a repeated key: a user graded at 100 and at 200 gets 200.
  const given = grades
    .filter(({ grade }) => parseInt(grade, 10) >= 0)
    .sort((first, second) => first.timemodified - second.timemodified);
  return new Map(given.map(({ userid, timemodified }) => [userid, timemodified]));
}

function getStatusOfGrade({ timemodified }: AddonModAssignSubmissionFormatted, gradeTime?: number): string | undefined {
  if (gradeTime === undefined) return undefined;
  // Work changed after grading needs another look: a grade at 100 and a submission at 150 give
  // GRADED_FOLLOWUP_SUBMIT. Equal times count as graded.
  return gradeTime < timemodified ? Grading.GRADED_FOLLOWUP_SUBMIT : Grading.GRADED;
}

function describe(
  submission: AddonModAssignSubmissionFormatted,
  gradingStatus: string | undefined,
  isNotSynced: boolean,
): AddonModAssignSubmissionForList {
  const statusColor = AddonModAssign.getSubmissionStatusColor(submission.status);
  const gradingColor = AddonModAssign.getSubmissionGradingStatusColor(gradingStatus);
  // when nothing was submitted, there is no need to say that it isn't graded either
  const isNeither = statusColor === 'danger' && gradingColor === 'danger';
  const translationId = isNeither ? undefined : AddonModAssign.getSubmissionGradingStatusTranslationId(gradingStatus);
  // The spread comes first so that the computed grading status replaces the one in the submission.
  // The note about an unsynced grade wins over any other grading text, even where that text would
  // be left out.
  return {
    ...submission,
    gradingstatus: gradingStatus,
    statusColor,
    statusTranslated: Translate.instant(`addon.mod_assign.submissionstatus_${submission.status}`),
    gradingColor: isNotSynced ? '' : gradingColor,
    gradingStatusTranslationId: isNotSynced ? 'addon.mod_assign.gradenotsynced' : (translationId ?? ''),
  };
}

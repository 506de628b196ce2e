import { inject, Injectable } from '@angular/core';
import { askSite, beginSending, withSent } from '@/core/classes/arrived';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { trySending } from '@/core/classes/send-or-store';
import { updateStored } from '@/core/classes/site/invalidate';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { CoreInterceptor } from '@/core/services/ws/interceptor';
import { invalidResponseError } from '@/core/services/ws/answers';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import {
  ADDON_MOD_ASSIGN_COMPONENT,
  AddonModAssignGradingStatuses as Grading,
  AddonModAssignSubmissionStatuses as Status,
} from '../../constants';
import type {
  AddonModAssignLastAttempt,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
} from '../../types';
import { AddonModAssignOffline } from '../assign-offline';
import { getSubmissionStatusCacheKey } from './cache-keys';
import { AddonModAssignReads, fixStatusParams } from './reads';
import { updateStoredFeedback, updateStoredGradebook } from './saved-grade';

/** Warnings of the site after which the attempt has begun all the same. */
const STARTED_WARNINGS = ['timelimitnotenabled', 'opensubmissionexists'];

/** Sends submissions and grades to the site, or stores them on the device when the site can't be reached. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignWrites {
  private readonly reads = inject(AddonModAssignReads);

  /** @returns Whether the submission was sent. Otherwise, it is stored on the device. */
  async saveSubmission(
    assignId: number,
    courseId: number,
    pluginData: AddonModAssignPluginData,
    allowOffline: boolean,
    timemodified: number,
    allowsDrafts = false,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    return trySending({
      siteId,
      isOnlineOnly: !allowOffline,
      send: () => this.saveSubmissionOnline(assignId, pluginData, siteId),
      rows: () =>
        AddonModAssignOffline.toSubmissionRow(
          assignId,
          courseId,
          pluginData,
          timemodified,
          !allowsDrafts,
          userId,
          siteId,
        ),
      forget: () => AddonModAssignOffline.deleteSubmission(assignId, userId, siteId),
    });
  }

  /** @param saved What is known of the submission once the site has the data. */
  async saveSubmissionOnline(
    assignId: number,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
    saved: Partial<AddonModAssignSubmission> = {},
  ): Promise<void> {
    await write('mod_assign_save_submission', { assignmentid: assignId, plugindata: pluginData }, siteId);
    await updateStoredAttempt(assignId, siteId, (attempt, submission) => {
      Object.assign(submission, saved);
      attempt.cansubmit = submission.status === Status.DRAFT;
    });
  }

  /** Starts the time of a timed attempt. */
  async startSubmission(assignId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const ws = 'mod_assign_start_submission';
    const answer = await site.write<{ submissionid?: number; warnings?: CoreWSExternalWarning[] }>(ws, {
      assignid: assignId,
    });
    const { warnings = [] } = answer;
    // an answer without this member is not from the site's web service
    if (!warnings.length && !('submissionid' in answer)) throw invalidResponseError(ws, site.getURL());
    const refusal = warnings.find(({ warningcode }) => !STARTED_WARNINGS.includes(warningcode));
    if (refusal) throw new CoreWSError(refusal);
    const now = CoreSiteClock.timestamp(site);
    await updateStoredAttempt(assignId, siteId, (_, submission) => void (submission.timestarted ||= now));
  }

  /** @returns Whether the request was sent. Otherwise, it is stored on the device. */
  async submitForGrading(
    assignId: number,
    courseId: number,
    acceptStatement: boolean,
    timemodified: number,
    forceOffline = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    return trySending({
      siteId,
      mustWait: forceOffline,
      send: () => this.submitForGradingOnline(assignId, acceptStatement, siteId),
      rows: async () => {
        const request = [courseId, true, acceptStatement, timemodified, undefined, siteId] as const;
        const row = await AddonModAssignOffline.toRequestRow(assignId, ...request);
        const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
        const status = await CoreUtils.ignoreErrors(this.reads.getSubmissionStatus(assignId, options));
        // the time may be a guess after an earlier change, so the site's work is also known by its content
        return withSent(row, await beginSending(getOwnSubmission(status)?.plugins ?? [], siteId));
      },
      forget: () => AddonModAssignOffline.deleteSubmission(assignId, undefined, siteId),
    });
  }

  async submitForGradingOnline(assignId: number, acceptStatement: boolean, siteId?: string): Promise<void> {
    await write(
      'mod_assign_submit_for_grading',
      { assignmentid: assignId, acceptsubmissionstatement: acceptStatement },
      siteId,
    );
    await updateStoredAttempt(assignId, siteId, (attempt, submission) => {
      submission.status = Status.SUBMITTED;
      attempt.canedit = attempt.cansubmit = false;
    });
  }

  /**
   * @param grade -1 for none; null to leave the grade as it is.
   * @returns Whether the grade was sent. Otherwise, it is stored on the device.
   */
  async submitGradingForm(
    assignId: number,
    userId: number,
    courseId: number,
    grade: number | null,
    attemptNumber: number,
    addAttempt: boolean,
    workflowState: string,
    applyToAll: boolean,
    outcomes: Record<number, number>,
    pluginData: AddonModAssignPluginData,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const form = [attemptNumber, addAttempt, workflowState, applyToAll, outcomes, pluginData] as const;
    const waiting = await CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissionsGrade(assignId, siteId), []);
    return trySending({
      siteId,
      // a grade for a whole group and those of its members have to arrive in the order in which they were given
      mustWait: waiting.some(({ applytoall }) => applyToAll || applytoall),
      send: () => this.submitGradingFormOnline(assignId, userId, grade, ...form, siteId, courseId),
      rows: () => AddonModAssignOffline.toGradeRows(assignId, userId, courseId, grade, ...form, siteId),
      forget: () => AddonModAssignOffline.deleteSubmissionGrade(assignId, userId, siteId),
    });
  }

  /** @param courseId Needed to change what is stored of the gradebook. */
  async submitGradingFormOnline(
    assignId: number,
    userId: number | undefined,
    grade: number | null,
    attemptNumber: number,
    addAttempt: boolean,
    workflowState: string,
    applyToAll: boolean,
    outcomes: Record<number, number>,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
    courseId?: number,
  ): Promise<void> {
    const userid = userId || (await CoreSites.getSite(siteId)).getUserId();
    const current =
      grade === null
        ? await this.readGrade(assignId, userid, attemptNumber, siteId)
        : { grade, workflowstate: workflowState };
    const team = applyToAll ? await this.readTeam(assignId, userid, siteId) : [];
    // the others of the group may have grades, which "none" for all would delete
    const others = grade === null && current.grade < 0 ? team : [];
    const feedback = [attemptNumber, false, workflowState, false, outcomes, pluginData, siteId, courseId] as const;
    await Promise.all(others.map((id) => this.submitGradingFormOnline(assignId, id, null, ...feedback)));
    const form = {
      grade: current.grade,
      attemptnumber: attemptNumber,
      addattempt: addAttempt ? 1 : 0,
      workflowstate: current.workflowstate,
      applytoall: applyToAll && !others.length ? 1 : 0,
      ...Object.fromEntries(Object.entries(outcomes).map(([item, value]) => [`outcome_${item}[${userid}]`, value])),
      ...pluginData,
    };
    const jsonformdata = JSON.stringify(CoreInterceptor.serialize(form, true));
    await write('mod_assign_submit_grading_form', { assignmentid: assignId, userid, jsonformdata }, siteId);

    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    const assign =
      courseId && (await CoreUtils.ignoreErrors(this.reads.getAssignmentById(courseId, assignId, options)));
    await CoreUtils.allPromisesIgnoringErrors(
      [userid, ...(others.length ? [] : team)].flatMap((id) => {
        const saved = { userId: id, grade: current.grade, attemptNumber, outcomes, pluginData };
        return [
          updateStoredFeedback(assignId, saved, siteId),
          assign ? updateStoredGradebook(assign, saved, siteId) : undefined,
        ];
      }),
    );
  }

  /**
   * The grade that the site has now, or -1 for none, and its state. The site's function always takes both, and those that
   * the device knows may be older than those of another teacher.
   */
  private async readGrade(
    assignId: number,
    userId: number,
    attempt: number,
    siteId?: string,
  ): Promise<{ grade: number; workflowstate: string }> {
    const options = { userId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const { feedback, lastattempt } = await this.reads.getSubmissionStatus(assignId, options);
    const state = lastattempt?.gradingstatus ?? '';
    const wanted = Math.max(attempt, 0);
    const shown = (feedback?.grade?.attemptnumber ?? wanted) === wanted ? feedback?.grade : undefined;
    // before it is released, only the list of all grades has it, and the feedback may have an earlier one
    const isReleased = [Grading.GRADED, Grading.MARKING_WORKFLOW_STATE_RELEASED].some((one) => one === state);
    const grades = isReleased && shown ? [] : await askSite(() => this.reads.getAssignmentGrades(assignId, options));
    const listed = grades.find(({ userid, attemptnumber = 0 }) => userid === userId && attemptnumber === wanted);
    const grade = parseFloat((listed ?? shown)?.grade ?? '');
    return { grade: grade >= 0 ? grade : -1, workflowstate: state };
  }

  /** The others for whom this user's group submits. */
  private async readTeam(assignId: number, userId: number, siteId?: string): Promise<number[]> {
    const { lastattempt } = await this.reads.getSubmissionStatus(assignId, { userId, siteId });
    const group = lastattempt?.submissiongroup || 0;
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const members = await askSite(() => this.reads.listParticipants(assignId, group, options));
    return members.filter(({ id, groupid = 0 }) => id !== userId && groupid === group).map(({ id }) => id);
  }

  logView(assignId: number, siteId?: string): Promise<void> {
    return log('mod_assign_view_assign', assignId, siteId);
  }

  logSubmissionView(assignId: number, siteId?: string): Promise<void> {
    return log('mod_assign_view_submission_status', assignId, siteId);
  }

  logGradingView(assignId: number, siteId?: string): Promise<void> {
    return log('mod_assign_view_grading_table', assignId, siteId);
  }
}

const log = (ws: string, assignId: number, siteId?: string): Promise<void> =>
  CoreCourseLogHelper.log(ws, { assignid: assignId }, ADDON_MOD_ASSIGN_COMPONENT, assignId, siteId);

const getOwnSubmission = (status?: AddonModAssignSubmissionStatus): AddonModAssignSubmission | undefined =>
  status?.lastattempt?.teamsubmission ?? status?.lastattempt?.submission;

/** Changes what is stored of the user's own attempt. */
async function updateStoredAttempt(
  assignId: number,
  siteId: string | undefined,
  change: (attempt: AddonModAssignLastAttempt, submission: AddonModAssignSubmission) => void,
): Promise<void> {
  const { userId, groupId, isBlind } = await fixStatusParams({ siteId });
  await updateStored<AddonModAssignSubmissionStatus>(
    getSubmissionStatusCacheKey(assignId, userId, groupId, isBlind),
    ({ lastattempt }) => {
      const submission = getOwnSubmission({ lastattempt });
      if (lastattempt && submission) change(lastattempt, submission);
    },
    siteId,
  );
}

/** Calls a function whose warnings mean that the site has not taken the change. */
async function write(ws: string, params: object, siteId?: string): Promise<void> {
  // the answer has to be a list
  const site = await CoreSites.getSite(siteId);
  const warnings = await site.write<CoreWSExternalWarning[] | null>(ws, params, {
    membersExpected: { length: 'number' },
  });
  if (warnings?.length) throw new CoreWSError(warnings[0]);
}

/*
 * Each change that can wait on the device has two methods here. The plain one hands `sendOrStore`
 * three functions: one to send the change, one to make the row that waits, and one to remove such
 * a row. Its partner with `Online` in the name just calls the web service, through `write`, which
 * throws when the site answers with a false status. After a deletion or an evaluation the partner
 * also corrects the stored answers, provided it was told the workshop; adding or updating a
 * submission and updating an assessment leave them alone. Views are logged through the course log
 * helper instead.
 */
import { Injectable } from '@angular/core';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { withSent } from '@/core/classes/arrived';
import { sendOrStore } from '@/core/classes/send-or-store';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites } from '@/core/services/sites';
import { DEFAULT_TEXT_FORMAT } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreWSExternalWarning } from '@/core/services/ws/types';
import { ADDON_MOD_WORKSHOP_COMPONENT, AddonModWorkshopAction as Action } from '../../constants';
import type { AddonModWorkshopAssessmentData } from '../../types';
import { AddonModWorkshopOffline } from '../workshop-offline';
import { forgetSubmission, storeAssessment, storeEvaluation } from './stored-answers';

/**
 * `submissionid` is read after adding a submission and nowhere else; the other calls need just the
 * status.
 */
interface Outcome {
  status: boolean;
  submissionid?: number;
  warnings?: CoreWSExternalWarning[];
}

/**
 * Brings submissions, assessments and what teachers say of them to the site or, when it can't be reached, to the
 * device. What waits there goes when the site has something newer.
 */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopWrites {
  /** @returns Id of the submission; false when it waits on the device. */
  async addSubmission(
    workshopId: number,
    courseId: number,
    title: string,
    content: string,
    attachmentsId?: number,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<number | false> {
    // The default of `siteId` is worked out once, when the method is called. The three functions
    // therefore work on the same site, even if the user switches to another before they run.
    return sendOrStore({
      siteId,
      // submissions with files are never stored by this method, so there are none to compare later
      version: { title, content, files: [] },
      isOnlineOnly: !allowOffline,
      send: () => this.addSubmissionOnline(workshopId, title, content, attachmentsId, siteId),
      // This is the one row here that takes in what `sendOrStore` passes as `sent`. It has no
      // submission id, because the site gives one only when it accepts the submission.
      rows: async (sent) =>
        withSent(
          await AddonModWorkshopOffline.toSubmissionRow({
            workshopId,
            courseId,
            action: Action.ADD,
            title,
            content,
            siteId,
          }),
          sent,
        ),
      // With no id to go by, the waiting row is found by its workshop and action.
      forget: () => AddonModWorkshopOffline.deleteSubmissionAction(workshopId, Action.ADD, siteId),
    });
  }

  /**
   * Leaves `attachmentsid` out when there is none, whereas an id of 0 would be sent.
   */
  async addSubmissionOnline(
    workshopId: number,
    title: string,
    content: string,
    attachmentsId?: number,
    siteId?: string,
  ): Promise<number> {
    const { submissionid } = await write(
      'mod_workshop_add_submission',
      {
        workshopid: workshopId,
        title,
        content,
        ...(attachmentsId !== undefined && { attachmentsid: attachmentsId }),
      },
      'Add submission failed',
      siteId,
    );
    // A true status is not enough: callers use the id, so an answer without one, or with 0, counts
    // as a failure.
    if (!submissionid) throw refusal('Add submission failed, no submission id was returned');
    return submissionid;
  }

  /** @returns Id of the submission; false when the change waits on the device. */
  async updateSubmission(
    workshopId: number,
    submissionId: number,
    courseId: number,
    title: string,
    content: string,
    attachmentsId?: number,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<number | false> {
    return sendOrStore({
      siteId,
      isOnlineOnly: !allowOffline,
      // An undefined `attachmentsId` becomes 0 in the called method by its default, so updating
      // sends the parameter in either case, unlike adding.
      send: () => this.updateSubmissionOnline(submissionId, title, content, attachmentsId, siteId),
      rows: () =>
        AddonModWorkshopOffline.toSubmissionRow({
          workshopId,
          courseId,
          action: Action.UPDATE,
          submissionId,
          title,
          content,
          siteId,
        }),
      // Here the submission id is needed too, as the last argument after the site, to tell this
      // change from others of the workshop.
      forget: () => AddonModWorkshopOffline.deleteSubmissionAction(workshopId, Action.UPDATE, siteId, submissionId),
    });
  }

  /**
   * Gives back the id it was given, so that adding and updating have the same kind of result.
   */
  async updateSubmissionOnline(
    submissionId: number,
    title: string,
    content: string,
    attachmentsId = 0,
    siteId?: string,
  ): Promise<number> {
    const params = { submissionid: submissionId, title, content, attachmentsid: attachmentsId };
    await write('mod_workshop_update_submission', params, 'Update submission failed', siteId);
    return submissionId;
  }

  /**
   * There is no choice about working offline here, so `isOnlineOnly` is left unset. The row needs
   * neither title nor content.
   */
  async deleteSubmission(
    workshopId: number,
    submissionId: number,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await sendOrStore({
      siteId,
      // The workshop id is passed just for the stored answers; the web service doesn't get it.
      send: () => this.deleteSubmissionOnline(submissionId, siteId, workshopId),
      rows: () =>
        AddonModWorkshopOffline.toSubmissionRow({ workshopId, courseId, action: Action.DELETE, submissionId, siteId }),
      forget: () => AddonModWorkshopOffline.deleteSubmissionAction(workshopId, Action.DELETE, siteId, submissionId),
    });
  }

  async deleteSubmissionOnline(submissionId: number, siteId?: string, workshopId?: number): Promise<void> {
    await write('mod_workshop_delete_submission', { submissionid: submissionId }, 'Delete submission failed', siteId);
    // Comes after the write, which throws when the site refuses, so a submission that still exists
    // stays in the stored lists. Without a workshop id the lists are left as they are.
    if (workshopId) await forgetSubmission(workshopId, submissionId, siteId);
  }

  /** @returns Whether the site has it. */
  async updateAssessment(
    workshopId: number,
    assessmentId: number,
    courseId: number,
    inputData: AddonModWorkshopAssessmentData,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<boolean> {
    return sendOrStore({
      siteId,
      isOnlineOnly: !allowOffline,
      // The online method resolves with nothing, so success is turned into true here to give the
      // caller its boolean.
      send: () => this.updateAssessmentOnline(assessmentId, inputData, siteId).then(() => true),
      rows: () => AddonModWorkshopOffline.toAssessmentRow(workshopId, assessmentId, courseId, inputData, siteId),
      forget: () => AddonModWorkshopOffline.deleteAssessment(workshopId, assessmentId, siteId),
    });
  }

  async updateAssessmentOnline(
    assessmentId: number,
    inputData: AddonModWorkshopAssessmentData,
    siteId?: string,
  ): Promise<void> {
    // The web service takes a list of names and values: { weight: 1 } becomes [{ name: 'weight',
    // value: 1 }]. Values are passed on without conversion.
    const data = Object.entries(inputData).map(([name, value]) => ({ name, value }));
    await write(
      'mod_workshop_update_assessment',
      { assessmentid: assessmentId, data },
      'Update assessment failed',
      siteId,
    );
  }

  /** @returns Whether the site has it. */
  async evaluateSubmission(
    workshopId: number,
    submissionId: number,
    courseId: number,
    feedbackText = '',
    published = false,
    gradeOver = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    return sendOrStore({
      siteId,
      // The argument order differs from that of this method: the workshop comes last, since it is
      // optional there. Leaving it out would still save the evaluation but skip the stored
      // answers.
      send: () => this.evaluateSubmissionOnline(submissionId, feedbackText, published, gradeOver, siteId, workshopId),
      rows: () =>
        AddonModWorkshopOffline.toEvaluateSubmissionRow(
          workshopId,
          submissionId,
          courseId,
          feedbackText,
          published,
          gradeOver,
          siteId,
        ),
      forget: () => AddonModWorkshopOffline.deleteEvaluateSubmission(workshopId, submissionId, siteId),
    });
  }

  /** @param gradeOver The grade in place of the calculated one; the empty text for none. */
  async evaluateSubmissionOnline(
    submissionId: number,
    feedbackText = '',
    published = false,
    gradeOver = '',
    siteId?: string,
    workshopId?: number,
  ): Promise<true> {
    await write(
      'mod_workshop_evaluate_submission',
      {
        submissionid: submissionId,
        feedbacktext: feedbackText,
        feedbackformat: DEFAULT_TEXT_FORMAT,
        published,
        gradeover: gradeOver,
      },
      'Evaluate submission failed',
      siteId,
    );
    // The empty text has to be caught first, because Number('') is 0 and would store a grade of
    // zero where there is none. So '' gives null, '0' gives 0 and '85' gives 85.
    const gradeover = gradeOver === '' ? null : Number(gradeOver);
    if (workshopId)
      await storeEvaluation(workshopId, submissionId, { feedbackauthor: feedbackText, published, gradeover }, siteId);
    return true;
  }

  /** @returns Whether the site has it. */
  async evaluateAssessment(
    workshopId: number,
    assessmentId: number,
    courseId: number,
    feedbackText = '',
    weight = 0,
    gradingGradeOver = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    return sendOrStore({
      siteId,
      // As with submissions, the workshop id goes last and serves the stored answers.
      send: () =>
        this.evaluateAssessmentOnline(assessmentId, feedbackText, weight, gradingGradeOver, siteId, workshopId),
      rows: () =>
        AddonModWorkshopOffline.toEvaluateAssessmentRow(
          workshopId,
          assessmentId,
          courseId,
          feedbackText,
          weight,
          gradingGradeOver,
          siteId,
        ),
      forget: () => AddonModWorkshopOffline.deleteEvaluateAssessment(workshopId, assessmentId, siteId),
    });
  }

  /** @param gradingGradeOver As `gradeOver` of a submission. */
  async evaluateAssessmentOnline(
    assessmentId: number,
    feedbackText = '',
    weight = 0,
    gradingGradeOver = '',
    siteId?: string,
    workshopId?: number,
  ): Promise<true> {
    // The grade goes to the site as the text it came as, the empty one included. Only the stored
    // copy below is converted.
    await write(
      'mod_workshop_evaluate_assessment',
      {
        assessmentid: assessmentId,
        feedbacktext: feedbackText,
        feedbackformat: DEFAULT_TEXT_FORMAT,
        weight,
        gradinggradeover: gradingGradeOver,
      },
      'Evaluate assessment failed',
      siteId,
    );
    // as a text, it is in points
    const gradinggradeover = gradingGradeOver === '' ? null : CoreUtils.formatFloat(Number(gradingGradeOver));
    // What the teacher says goes to `feedbackreviewer`. The member `feedbackauthor` holds the
    // reviewer's own words and is not among these changes, so its text is kept.
    if (workshopId)
      await storeAssessment(
        workshopId,
        assessmentId,
        { feedbackreviewer: feedbackText, weight, gradinggradeover },
        siteId,
      );
    return true;
  }

  logView(workshopId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_workshop_view_workshop',
      { workshopid: workshopId },
      ADDON_MOD_WORKSHOP_COMPONENT,
      workshopId,
      siteId,
    );
  }

  /**
   * The submission is what gets logged, but the entry is filed under the workshop, so both ids are
   * needed.
   */
  logViewSubmission(submissionId: number, workshopId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_workshop_view_submission',
      { submissionid: submissionId },
      ADDON_MOD_WORKSHOP_COMPONENT,
      workshopId,
      siteId,
    );
  }
}

/**
 * A constant, unlike the hoisted function below, so it can't be called while the module is still
 * loading. The methods above use it later, when it is set.
 */
const refusal = (message: string): CoreWSError => new CoreWSError({ errorcode: 'notsaved', message });

/** @param message What to say when the site has not taken it. */
async function write(ws: string, params: object, message: string, siteId?: string): Promise<Outcome> {
  const site = await CoreSites.getSite(siteId);
  // The expected type of `status` is declared because the next line depends on it alone.
  const outcome = await site.write<Outcome>(ws, params, { membersExpected: { status: 'boolean' } });
  // Callers can rely on this: when `write` returns, the site has accepted the change. That is why
  // they touch stored answers only afterwards.
  if (!outcome.status) throw refusal(message);
  return outcome;
}

/*
 * Stores in four tables on the device what people do in workshops: changes of submissions,
 * assessments, and what teachers say of either. For each kind, one method builds a row, a second
 * hands it to `storeRows`, and reading and deleting go through the shared functions at the end.
 * Building a row first looks in the cache for the site's copy that the user has seen, because the
 * time of the change is worked out from it. Values that don't fit a column become JSON text or 0
 * and 1 when written, and the parse methods turn them back. The class holds no data itself, so
 * every call goes to the database of the site it is given.
 */
import { Injectable } from '@angular/core';
import { noteSent, type Sent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { AddonModWorkshopAction } from '../constants';
import type { AddonModWorkshopAssessmentData, AddonModWorkshopWork } from '../types';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE as ASSESSMENTS,
  ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE as EVALUATE_ASSESSMENTS,
  ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE as EVALUATE_SUBMISSIONS,
  ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE as SUBMISSIONS,
  type AddonModWorkshopAssessmentRecord,
  type AddonModWorkshopEvaluateAssessmentRecord,
  type AddonModWorkshopEvaluateSubmissionRecord,
  type AddonModWorkshopSubmissionRecord,
} from './database';
import { AddonModWorkshop } from './workshop';

/**
 * The column holds JSON text, or an empty text without files; readers get the parsed object, or
 * undefined.
 */
export type AddonModWorkshopOfflineSubmission = Omit<AddonModWorkshopSubmissionRecord, 'attachmentsid'> & {
  attachmentsid?: CoreFileUploaderStoreFilesResult;
};
export type AddonModWorkshopOfflineAssessment = Omit<AddonModWorkshopAssessmentRecord, 'inputdata'> & {
  inputdata: AddonModWorkshopAssessmentData;
};
/**
 * Published is 0 or 1 in the table and the grade is JSON text; `parseEvaluateSubmissionRecord`
 * makes them the types that are given here.
 */
export type AddonModWorkshopOfflineEvaluateSubmission = Omit<
  AddonModWorkshopEvaluateSubmissionRecord,
  'published' | 'gradeover'
> & { published: boolean; gradeover?: string };
export type AddonModWorkshopOfflineEvaluateAssessment = Omit<
  AddonModWorkshopEvaluateAssessmentRecord,
  'gradinggradeover'
> & { gradinggradeover?: string };

interface SubmissionChange {
  workshopId: number;
  courseId: number;
  action: AddonModWorkshopAction;
  /** 0 if the site doesn't have the submission yet. */
  submissionId?: number;
  title?: string;
  content?: string;
  attachmentsId?: CoreFileUploaderStoreFilesResult;
  siteId?: string;
}

/**
 * Keeps what people do in workshops on the device until the site has it. Saving something again replaces what was
 * stored of it.
 */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineProvider {
  /** Ids of the workshops for which something waits. */
  async getAllWorkshops(siteId?: string): Promise<number[]> {
    // The four tables are read side by side. If one read fails the whole call rejects, unlike in
    // `hasWorkshopOfflineData`.
    const records = (
      await Promise.all([
        this.getAllSubmissions(siteId),
        this.getAllAssessments(siteId),
        this.getAllEvaluateSubmissions(siteId),
        this.getAllEvaluateAssessments(siteId),
      ])
    ).flat();
    // Rows for the workshops 12, 9 and 12 give [9, 12]. Without the compare function, `sort` would
    // compare the ids as texts and put 12 before 9.
    return CoreUtils.uniqueArray(records.map(({ workshopid }) => workshopid)).sort((first, second) => first - second);
  }

  async hasWorkshopOfflineData(workshopId: number, siteId?: string): Promise<boolean> {
    const lists = [
      this.getSubmissions(workshopId, siteId),
      this.getAssessments(workshopId, siteId),
      this.getEvaluateSubmissions(workshopId, siteId),
      this.getEvaluateAssessments(workshopId, siteId),
    ];
    // The lists hold different types, so just their length is looked at. When one of the reads
    // fails the answer is false, even if another table has rows, so false isn't proof that nothing
    // waits.
    return Promise.all<{ length: number }>(lists).then(
      (found) => found.some(({ length }) => length > 0),
      () => false,
    );
  }

  // Submissions

  async toSubmissionRow({
    workshopId,
    courseId,
    action,
    submissionId = 0,
    title = '',
    content = '',
    attachmentsId,
    siteId,
  }: SubmissionChange): Promise<CoreWaitingRow<AddonModWorkshopSubmissionRecord>> {
    // Storing replaces the row of the same workshop, submission and action, so its `sent` is
    // fetched first and carried over below. Otherwise a second save would lose what was noted
    // about work that went out without an answer. When there is no such row, `getSubmissionAction`
    // rejects, the error is ignored and `sent` becomes null.
    const replaced = await CoreUtils.ignoreErrors(this.getSubmissionAction(workshopId, action, siteId, submissionId));
    // An id of 0 means that the site has no copy yet, so there is nothing the user can have seen.
    const seen = submissionId ? await findSeenSubmission(workshopId, submissionId, siteId) : undefined;
    const site = await CoreSites.getSite(siteId);
    return toWaitingRow<AddonModWorkshopSubmissionRecord>(site, SUBMISSIONS, {
      workshopid: workshopId,
      courseid: courseId,
      timemodified: timeOfChange(site, seen),
      title,
      content,
      attachmentsid: attachmentsId ? JSON.stringify(attachmentsId) : '',
      action,
      submissionid: submissionId,
      sent: replaced?.sent ?? null,
    });
  }

  async saveSubmission(
    workshopId: number,
    courseId: number,
    title: string,
    content: string,
    attachmentsId: CoreFileUploaderStoreFilesResult | undefined,
    submissionId: number | undefined,
    action: AddonModWorkshopAction,
    siteId?: string,
  ): Promise<void> {
    // The arguments are named here because title and content are both texts, and the two ids
    // before them both numbers: a swap within either pair would compile.
    const change = { workshopId, courseId, action, submissionId, title, content, attachmentsId, siteId };
    // The row is complete before `storeRows` is called, so if building it fails, what was stored
    // before stays.
    await storeRows([await this.toSubmissionRow(change)]);
  }

  /** Remembers what is handed in: if nobody answers, the site may have it all the same. */
  async noteSentWork(workshopId: number, sent: Sent<AddonModWorkshopWork>, siteId: string): Promise<void> {
    // The 0 has to be given: a new submission is stored under it, and without it the key would fit
    // additions with any submission id.
    await noteSent({ siteId, table: SUBMISSIONS, key: toActionKey(workshopId, AddonModWorkshopAction.ADD, 0) }, sent);
  }

  getSubmissions(workshopId: number, siteId?: string): Promise<AddonModWorkshopOfflineSubmission[]> {
    return readAll(SUBMISSIONS, { workshopid: workshopId }, this.parseSubmissionRecord, siteId);
  }

  getAllSubmissions(siteId?: string): Promise<AddonModWorkshopOfflineSubmission[]> {
    return readAll(SUBMISSIONS, undefined, this.parseSubmissionRecord, siteId);
  }

  /** Rejects when there is none. Without a submission id, it may be about any. */
  getSubmissionAction(
    workshopId: number,
    action: AddonModWorkshopAction,
    siteId?: string,
    submissionId?: number,
  ): Promise<AddonModWorkshopOfflineSubmission> {
    // With an id of 0 this looks for rows that have 0, not for any row; only undefined leaves the
    // condition out. If several rows fit, the first one read is the answer.
    return readOne(SUBMISSIONS, toActionKey(workshopId, action, submissionId), this.parseSubmissionRecord, siteId);
  }

  /** Without a submission id, deletes the actions on all submissions. */
  async deleteSubmissionAction(
    workshopId: number,
    action: AddonModWorkshopAction,
    siteId?: string,
    submissionId?: number,
  ): Promise<void> {
    await remove(SUBMISSIONS, toActionKey(workshopId, action, submissionId), siteId);
  }

  /**
   * The key has neither action nor submission, so additions, changes and deletions of the whole
   * workshop go at once.
   */
  async deleteAllSubmissionActions(workshopId: number, siteId?: string): Promise<void> {
    await remove(SUBMISSIONS, { workshopid: workshopId }, siteId);
  }

  // Assessments

  async toAssessmentRow(
    workshopId: number,
    assessmentId: number,
    courseId: number,
    inputData: AddonModWorkshopAssessmentData,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModWorkshopAssessmentRecord>> {
    // The time of the assessment that the user has seen goes into the time of this change, so this
    // has to be looked up before the row is made.
    const seen = await findSeenAssessment(workshopId, assessmentId, siteId);
    const site = await CoreSites.getSite(siteId);
    return toWaitingRow<AddonModWorkshopAssessmentRecord>(site, ASSESSMENTS, {
      workshopid: workshopId,
      courseid: courseId,
      timemodified: timeOfChange(site, seen),
      assessmentid: assessmentId,
      inputdata: JSON.stringify(inputData),
    });
  }

  /**
   * Takes exactly the arguments of `toAssessmentRow`, in its order: workshop, assessment, course.
   * In `saveSubmission` the course comes second. All are numbers, so the compiler doesn't notice a
   * mix-up.
   */
  async saveAssessment(...work: Parameters<AddonModWorkshopOfflineProvider['toAssessmentRow']>): Promise<void> {
    await storeRows([await this.toAssessmentRow(...work)]);
  }

  getAssessments(workshopId: number, siteId?: string): Promise<AddonModWorkshopOfflineAssessment[]> {
    return readAll(ASSESSMENTS, { workshopid: workshopId }, this.parseAssessmentRecord, siteId);
  }

  getAllAssessments(siteId?: string): Promise<AddonModWorkshopOfflineAssessment[]> {
    return readAll(ASSESSMENTS, undefined, this.parseAssessmentRecord, siteId);
  }

  /** Rejects when there is none. */
  getAssessment(workshopId: number, assessmentId: number, siteId?: string): Promise<AddonModWorkshopOfflineAssessment> {
    return readOne(
      ASSESSMENTS,
      { workshopid: workshopId, assessmentid: assessmentId },
      this.parseAssessmentRecord,
      siteId,
    );
  }

  async deleteAssessment(workshopId: number, assessmentId: number, siteId?: string): Promise<void> {
    await remove(ASSESSMENTS, { workshopid: workshopId, assessmentid: assessmentId }, siteId);
  }

  // What teachers say of submissions

  async toEvaluateSubmissionRow(
    workshopId: number,
    submissionId: number,
    courseId: number,
    feedbackText = '',
    published = false,
    gradeOver = '',
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModWorkshopEvaluateSubmissionRecord>> {
    // What is compared is the submission itself, since the teacher's words are kept with it on the
    // site's side and have no time of their own here.
    const seen = await findSeenSubmission(workshopId, submissionId, siteId);
    const site = await CoreSites.getSite(siteId);
    // A grade is stored as JSON even when it is empty: '' becomes a text of two quotation marks
    // and is read back as '', while '75' comes back as the text '75' and not as a number.
    return toWaitingRow<AddonModWorkshopEvaluateSubmissionRecord>(site, EVALUATE_SUBMISSIONS, {
      workshopid: workshopId,
      courseid: courseId,
      timemodified: timeOfChange(site, seen),
      submissionid: submissionId,
      feedbacktext: feedbackText,
      published: published ? 1 : 0,
      gradeover: JSON.stringify(gradeOver),
    });
  }

  /**
   * The optional arguments stand before `siteId`, so a caller that names a site has to pass
   * feedback, published and grade as well, if need be as undefined.
   */
  async saveEvaluateSubmission(
    ...work: Parameters<AddonModWorkshopOfflineProvider['toEvaluateSubmissionRow']>
  ): Promise<void> {
    await storeRows([await this.toEvaluateSubmissionRow(...work)]);
  }

  getEvaluateSubmissions(workshopId: number, siteId?: string): Promise<AddonModWorkshopOfflineEvaluateSubmission[]> {
    return readAll(EVALUATE_SUBMISSIONS, { workshopid: workshopId }, this.parseEvaluateSubmissionRecord, siteId);
  }

  getAllEvaluateSubmissions(siteId?: string): Promise<AddonModWorkshopOfflineEvaluateSubmission[]> {
    return readAll(EVALUATE_SUBMISSIONS, undefined, this.parseEvaluateSubmissionRecord, siteId);
  }

  /** Rejects when there is none. */
  getEvaluateSubmission(
    workshopId: number,
    submissionId: number,
    siteId?: string,
  ): Promise<AddonModWorkshopOfflineEvaluateSubmission> {
    return readOne(
      EVALUATE_SUBMISSIONS,
      { workshopid: workshopId, submissionid: submissionId },
      this.parseEvaluateSubmissionRecord,
      siteId,
    );
  }

  async deleteEvaluateSubmission(workshopId: number, submissionId: number, siteId?: string): Promise<void> {
    await remove(EVALUATE_SUBMISSIONS, { workshopid: workshopId, submissionid: submissionId }, siteId);
  }

  // What teachers say of assessments

  async toEvaluateAssessmentRow(
    workshopId: number,
    assessmentId: number,
    courseId: number,
    feedbackText = '',
    weight = 0,
    gradingGradeOver = '',
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModWorkshopEvaluateAssessmentRecord>> {
    const seen = await findSeenAssessment(workshopId, assessmentId, siteId);
    const site = await CoreSites.getSite(siteId);
    // The weight goes into its column as a number. Only the grade needs JSON here, and an empty
    // grade is read back as an empty text.
    return toWaitingRow<AddonModWorkshopEvaluateAssessmentRecord>(site, EVALUATE_ASSESSMENTS, {
      workshopid: workshopId,
      courseid: courseId,
      timemodified: timeOfChange(site, seen),
      assessmentid: assessmentId,
      feedbacktext: feedbackText,
      weight,
      gradinggradeover: JSON.stringify(gradingGradeOver),
    });
  }

  async saveEvaluateAssessment(
    ...work: Parameters<AddonModWorkshopOfflineProvider['toEvaluateAssessmentRow']>
  ): Promise<void> {
    await storeRows([await this.toEvaluateAssessmentRow(...work)]);
  }

  getEvaluateAssessments(workshopId: number, siteId?: string): Promise<AddonModWorkshopOfflineEvaluateAssessment[]> {
    return readAll(EVALUATE_ASSESSMENTS, { workshopid: workshopId }, this.parseEvaluateAssessmentRecord, siteId);
  }

  getAllEvaluateAssessments(siteId?: string): Promise<AddonModWorkshopOfflineEvaluateAssessment[]> {
    return readAll(EVALUATE_ASSESSMENTS, undefined, this.parseEvaluateAssessmentRecord, siteId);
  }

  /** Rejects when there is none. */
  getEvaluateAssessment(
    workshopId: number,
    assessmentId: number,
    siteId?: string,
  ): Promise<AddonModWorkshopOfflineEvaluateAssessment> {
    return readOne(
      EVALUATE_ASSESSMENTS,
      { workshopid: workshopId, assessmentid: assessmentId },
      this.parseEvaluateAssessmentRecord,
      siteId,
    );
  }

  async deleteEvaluateAssessment(workshopId: number, assessmentId: number, siteId?: string): Promise<void> {
    await remove(EVALUATE_ASSESSMENTS, { workshopid: workshopId, assessmentid: assessmentId }, siteId);
  }

  // Folders for files that wait

  async getWorkshopFolder(workshopId: number, siteId?: string): Promise<string> {
    // For workshop 12 this ends in `offlineworkshop/12/` within the folder of the site. The id is
    // taken from the site that was found, so it is there even when `siteId` is left out.
    return CorePath.concatenatePaths(
      CoreFile.getSiteFolder((await CoreSites.getSite(siteId)).getId()),
      `offlineworkshop/${workshopId}/`,
    );
  }

  /**
   * There is one folder for a workshop and no submission id in the path, so files of a new
   * submission and of a changed one share it. Assessments get a folder each, such as
   * `assessment/7`.
   */
  async getSubmissionFolder(workshopId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(await this.getWorkshopFolder(workshopId, siteId), 'submission');
  }

  async getAssessmentFolder(workshopId: number, assessmentId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(await this.getWorkshopFolder(workshopId, siteId), `assessment/${assessmentId}`);
  }

  /**
   * The parse methods are passed on as plain functions, without their object. `this: void` makes
   * the compiler refuse any use of `this` in them.
   */
  parseSubmissionRecord(this: void, record: AddonModWorkshopSubmissionRecord): AddonModWorkshopOfflineSubmission {
    return { ...record, attachmentsid: parse(record.attachmentsid) };
  }

  parseAssessmentRecord(this: void, record: AddonModWorkshopAssessmentRecord): AddonModWorkshopOfflineAssessment {
    // Without readable data the assessment gets an empty object, so callers can look up its fields
    // without checking for undefined first.
    return { ...record, inputdata: parse(record.inputdata) ?? {} };
  }

  parseEvaluateSubmissionRecord(
    this: void,
    record: AddonModWorkshopEvaluateSubmissionRecord,
  ): AddonModWorkshopOfflineEvaluateSubmission {
    // Empty or null text gives an undefined grade, whereas a stored empty grade gives ''. So the
    // two can be told apart after reading.
    return { ...record, published: !!record.published, gradeover: parse(record.gradeover) };
  }

  parseEvaluateAssessmentRecord(
    this: void,
    record: AddonModWorkshopEvaluateAssessmentRecord,
  ): AddonModWorkshopOfflineEvaluateAssessment {
    return { ...record, gradinggradeover: parse(record.gradinggradeover) };
  }
}

export const AddonModWorkshopOffline = makeSingletonProxy(AddonModWorkshopOfflineProvider);

/**
 * This and the constants below get their values after the class and its proxy have been made. That
 * works because methods use them only when they are called; a call while this module still loads
 * would throw.
 */
const parse = <T>(json?: string | null): T | undefined =>
  json ? CoreTextUtils.parseJSON<T | undefined>(json, undefined) : undefined;

/**
 * An undefined id is left out of the key, which then fits every submission of the workshop, while
 * 0 stays in it. A check for truthiness would drop the 0 and make `deleteSubmissionAction` for a
 * new submission delete that action for the others too.
 */
const toActionKey = (
  workshopid: number,
  action: AddonModWorkshopAction,
  submissionid?: number,
): SQLiteDBRecordValues => ({ workshopid, action, ...(submissionid !== undefined && { submissionid }) });

/** What the user has seen of the site's copy: something that can be changed by others, too. */
type Seen = { timemodified?: number } | undefined;

/**
 * Reads only the cache, so saving works without a connection and the result is the version that
 * this device knows. The single submission is tried first, then the list, as either may be cached
 * without the other. Errors count as not found, and the answer is then undefined.
 */
const findSeenSubmission = async (workshopId: number, id: number, siteId?: string): Promise<Seen> => {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  return (
    (await CoreUtils.ignoreErrors(AddonModWorkshop.getSubmission(workshopId, id, options))) ??
    (await CoreUtils.ignoreErrors(AddonModWorkshop.getSubmissions(workshopId, options), [])).find(
      (submission) => submission.id === id,
    )
  );
};

/**
 * Works like `findSeenSubmission`. The list is asked for without a `userId`, so it is that of the
 * user's own assessments; one by somebody else is found only if it was cached by itself.
 */
const findSeenAssessment = async (workshopId: number, id: number, siteId?: string): Promise<Seen> => {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  return (
    (await CoreUtils.ignoreErrors(AddonModWorkshop.getAssessment(workshopId, id, options))) ??
    (await CoreUtils.ignoreErrors(AddonModWorkshop.getReviewerAssessments(workshopId, options), [])).find(
      (assessment) => assessment.id === id,
    )
  );
};

/** In seconds. */
const timeOfChange = (site: CoreSite, seen: Seen): number =>
  Math.round(CoreSiteClock.timeOfChange(site, seen?.timemodified) / 1000);

/**
 * Undefined conditions read the whole table. `map` also passes an index and the array to `read`,
 * which the parse methods ignore because they take one parameter.
 */
async function readAll<R extends object, T>(
  table: string,
  conditions: SQLiteDBRecordValues | undefined,
  read: (record: R) => T,
  siteId?: string,
): Promise<T[]> {
  return (await (await CoreSites.getSiteDb(siteId)).getRecords<R>(table, conditions)).map(read);
}

/**
 * Reads all rows that fit and takes the first, without asking for an order, so the key should fit
 * one row when it matters which.
 */
async function readOne<R extends object, T>(
  table: string,
  key: SQLiteDBRecordValues,
  read: (record: R) => T,
  siteId?: string,
): Promise<T> {
  const [found] = await readAll(table, key, read, siteId);
  if (!found) throw new CoreError('No records found.');
  return found;
}

/**
 * Deletes whatever the key fits, so a key with fewer columns deletes more: with just `workshopid`,
 * everything of that workshop in the table.
 */
async function remove(table: string, key: SQLiteDBRecordValues, siteId?: string): Promise<void> {
  await (await CoreSites.getSiteDb(siteId)).deleteRecords(table, key);
}

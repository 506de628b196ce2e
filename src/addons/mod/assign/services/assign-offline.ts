/*
 * Keeps submissions and grades of assignments in the database of a site, one table for each kind,
 * while they wait to be sent. The methods that build rows read what waits already, merge the new
 * work into it and return rows, and the saving methods hand these to storeRows. Reading goes the
 * other way: rows are fetched and their JSON columns parsed, so that callers get objects. What a
 * save writes therefore depends on what is stored at that moment.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { AddonModAssignPluginData } from '../types';
import {
  ADDON_MOD_ASSIGN_GRADES_TABLE,
  ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
  type AddonModAssignGradeRecord,
  type AddonModAssignSubmissionRecord,
} from './database';

/**
 * A stored row with its plugin data parsed. Whoever builds a row from it again has to turn
 * plugindata back into text, as toRequestRow does.
 */
export type AddonModAssignOfflineSubmission = Omit<AddonModAssignSubmissionRecord, 'plugindata'> & {
  plugindata: AddonModAssignPluginData;
};

export type AddonModAssignOfflineGrade = Omit<AddonModAssignGradeRecord, 'plugindata' | 'outcomes'> & {
  plugindata: AddonModAssignPluginData;
  /** The chosen values by the numbers of their grade items. */
  outcomes: Record<number, number>;
};

/**
 * Stores submissions and grades on the device until they are sent to the site. Submissions of groups have the user id
 * 0. Here, it stands for the user of the account.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignOfflineProvider {
  /**
   * Builds the row for edited work but does not store it. A row that waits for the same user hands
   * on its sent value and, if it holds work, its online time. The rest comes from the arguments
   * and the clock of the site, so timecreated starts afresh with each save.
   */
  async toSubmissionRow(
    assignId: number,
    courseId: number,
    pluginData: AddonModAssignPluginData | undefined,
    onlineTimemodified: number,
    submitted: boolean,
    userId?: number,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModAssignSubmissionRecord>> {
    const site = await CoreSites.getSite(siteId);
    const now = CoreSiteClock.timestamp(site);
    const userid = userId || site.getUserId();
    // Uses the id of the loaded site, so that the row is read from the same account as the user id
    // above, also when siteId was left out.
    const [replaced] = await this.readSubmissions({ assignid: assignId, userid }, site.getId());
    // A bare request for grading has '{}' as its plugin data and does not count as work. Example:
    // work stored with the online time 100 and saved again with 250 keeps 100, so a change made on
    // the site after 100 can still be noticed. On top of a bare request, 250 is taken.
    const hasWork = Object.keys(replaced?.plugindata ?? {}).length > 0;
    const record: AddonModAssignSubmissionRecord = {
      assignid: assignId,
      courseid: courseId,
      userid,
      plugindata: JSON.stringify(pluginData ?? {}),
      // who goes on with what waits has not seen what the site has got since
      onlinetimemodified: hasWork ? replaced.onlinetimemodified : onlineTimemodified,
      timecreated: now,
      timemodified: now,
      submitted: submitted ? 1 : 0,
      sent: replaced?.sent ?? null,
    };
    return toWaitingRow(site, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, record);
  }

  /**
   * Takes the same arguments as toSubmissionRow. Building and storing are separate, so a caller
   * can also pass the row to storeRows together with others.
   */
  async saveSubmission(...work: Parameters<AddonModAssignOfflineProvider['toSubmissionRow']>): Promise<void> {
    await storeRows([await this.toSubmissionRow(...work)]);
  }

  /** That the work is to be submitted for grading. The work itself may be stored beside it or not. */
  async toRequestRow(
    assignId: number,
    courseId: number,
    submitted: boolean,
    acceptStatement: boolean,
    onlineTimemodified: number,
    userId?: number,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModAssignSubmissionRecord>> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    const now = CoreSiteClock.timestamp(site);
    // A rejection is taken to mean that nothing waits. The row is then built from the arguments
    // alone.
    const stored = await this.getSubmission(assignId, userid, site.getId()).catch(() => undefined);
    // What is stored wins over the arguments: onlineTimemodified and the current time count only
    // when nothing waits. The columns below the spread must stay below it, because the stored
    // plugindata is an object here and the table needs text. Without stored work it becomes '{}',
    // which marks a bare request.
    const record: AddonModAssignSubmissionRecord = {
      ...(stored ?? {
        assignid: assignId,
        courseid: courseId,
        userid,
        onlinetimemodified: onlineTimemodified,
        timecreated: now,
        timemodified: now,
      }),
      plugindata: JSON.stringify(stored?.plugindata ?? {}),
      submitted: submitted ? 1 : 0,
      submissionstatement: acceptStatement ? 1 : 0,
    };
    return toWaitingRow(site, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, record);
  }

  async markSubmitted(...request: Parameters<AddonModAssignOfflineProvider['toRequestRow']>): Promise<void> {
    await storeRows([await this.toRequestRow(...request)]);
  }

  /**
   * To be called when the work has been sent and only the request to grade it still waits. Changes nothing if the user
   * has edited the work meanwhile.
   *
   * @param sent The record that was stored when the work was sent.
   */
  async keepRequest(sent: AddonModAssignSubmissionRecord, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    // The whole record serves as the condition. If one column has changed since, for instance
    // submitted from 0 to 1, no row matches and the stored work stays as it is.
    await db.updateRecords(ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, { plugindata: '{}' }, { ...sent });
  }

  /**
   * A grade for a whole group waits with the member for whom it was typed. When he gets another one, it goes on waiting
   * for the others, under his negative id.
   */
  async toGradeRows(
    assignId: number,
    userId: number,
    courseId: number,
    grade: number | null,
    attemptNumber: number,
    addAttempt: boolean,
    workflowState: string,
    applyToAll: boolean,
    outcomes: Record<number, number> | undefined,
    pluginData: AddonModAssignPluginData | undefined,
    siteId?: string,
  ): Promise<CoreWaitingRow[]> {
    const site = await CoreSites.getSite(siteId);
    const waiting = await site
      .getDb()
      .getRecords<AddonModAssignGradeRecord>(ADDON_MOD_ASSIGN_GRADES_TABLE, { assignid: assignId });
    const record: AddonModAssignGradeRecord = {
      assignid: assignId,
      userid: userId,
      courseid: courseId,
      grade,
      attemptnumber: attemptNumber,
      addattempt: addAttempt ? 1 : 0,
      workflowstate: workflowState,
      applytoall: applyToAll ? 1 : 0,
      outcomes: JSON.stringify(outcomes ?? {}),
      plugindata: JSON.stringify(pluginData ?? {}),
      timemodified: CoreSiteClock.timestamp(site),
    };
    // Only a grade for this member alone can split off an older one for all. With applyToAll set
    // nothing is looked for, and the new row simply takes the place of his old one.
    const replaced = waiting.find(({ userid, applytoall }) => !applyToAll && userid === userId && applytoall);
    // who only switches off that it is for all takes it back from the others
    const given = ['grade', 'outcomes', 'plugindata'] as const;
    // The JSON columns are compared as the text that is stored. Without a difference in these
    // three columns, the grade for all is given up and only the new row remains.
    const isForOthers = replaced && given.some((column) => replaced[column] !== record[column]);
    // Example: 90 for all waits with user 7, who now gets 40 alone. The rows are then -7 with 90
    // and 7 with 40. The row for the others keeps its old timemodified, but addattempt is cleared.
    const rows = isForOthers ? [{ ...replaced, userid: -userId, addattempt: 0 }, record] : [record];
    return rows.map((row) => toWaitingRow(site, ADDON_MOD_ASSIGN_GRADES_TABLE, row));
  }

  async submitGradingForm(...form: Parameters<AddonModAssignOfflineProvider['toGradeRows']>): Promise<void> {
    await storeRows(await this.toGradeRows(...form));
  }

  async deleteSubmission(assignId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site
      .getDb()
      .deleteRecords(ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, { assignid: assignId, userid: userId || site.getUserId() });
  }

  /**
   * Negative ids work here too, which is how a grade kept for the others of a group is removed.
   * Only 0 or a missing id falls back to the user of the account.
   */
  async deleteSubmissionGrade(assignId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site
      .getDb()
      .deleteRecords(ADDON_MOD_ASSIGN_GRADES_TABLE, { assignid: assignId, userid: userId || site.getUserId() });
  }

  /** Rejects when there is none. */
  async getSubmission(assignId: number, userId?: number, siteId?: string): Promise<AddonModAssignOfflineSubmission> {
    const [submission] = await this.readSubmissions(
      { assignid: assignId, userid: userId || CoreSites.getCurrentSiteUserId() },
      siteId,
    );
    if (!submission) throw new CoreError('No records found.');
    return submission;
  }

  /** Rejects when there is none. */
  async getSubmissionGrade(assignId: number, userId?: number, siteId?: string): Promise<AddonModAssignOfflineGrade> {
    const [grade] = await this.readGrades(
      { assignid: assignId, userid: userId || CoreSites.getCurrentSiteUserId() },
      siteId,
    );
    if (!grade) throw new CoreError('No records found.');
    return grade;
  }

  getAssignSubmissions(assignId: number, siteId?: string): Promise<AddonModAssignOfflineSubmission[]> {
    return this.readSubmissions({ assignid: assignId }, siteId);
  }

  getAssignSubmissionsGrade(assignId: number, siteId?: string): Promise<AddonModAssignOfflineGrade[]> {
    return this.readGrades({ assignid: assignId }, siteId);
  }

  getAllSubmissions(siteId?: string): Promise<AddonModAssignOfflineSubmission[]> {
    return this.readSubmissions(undefined, siteId);
  }

  getAllSubmissionsGrade(siteId?: string): Promise<AddonModAssignOfflineGrade[]> {
    return this.readGrades(undefined, siteId);
  }

  /** Ids of the assignments with changes that are not sent yet. */
  async getAllAssigns(siteId?: string): Promise<number[]> {
    const [submissions, grades] = await Promise.all([
      this.getAllSubmissions(siteId),
      this.getAllSubmissionsGrade(siteId),
    ]);
    // An assignment with both kinds of changes is named once: submissions for 3 and 5 and a grade
    // for 5 give 3 and 5.
    return CoreUtils.uniqueArray([...submissions, ...grades].map(({ assignid }) => assignid));
  }

  async hasAssignOfflineData(assignId: number, siteId?: string): Promise<boolean> {
    const lists = [this.getAssignSubmissions(assignId, siteId), this.getAssignSubmissionsGrade(assignId, siteId)];
    // If one of the two reads fails, the answer is false as if nothing waited, so callers get no
    // rejection.
    return Promise.all(lists).then(
      (found) => found.some(({ length }) => length > 0),
      () => false,
    );
  }

  /**
   * For assignment 12 and user 5 the path ends in offlineassign/12/5. Each user has a folder of
   * his own, so work for several users on one device does not mix.
   */
  async getSubmissionFolder(assignId: number, userId?: number, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    return CorePath.concatenatePaths(
      CoreFile.getSiteFolder(site.getId()),
      `offlineassign/${assignId}/${userId || site.getUserId()}`,
    );
  }

  /** The folder in which a plugin keeps the files of a submission. */
  async getSubmissionPluginFolder(
    assignId: number,
    pluginName: string,
    userId?: number,
    siteId?: string,
  ): Promise<string> {
    return CorePath.concatenatePaths(await this.getSubmissionFolder(assignId, userId, siteId), pluginName);
  }

  /**
   * Without conditions it reads the whole table, which is what getAllSubmissions relies on. No
   * order is asked for, so callers must not count on one.
   */
  private async readSubmissions(
    conditions?: Partial<Pick<AddonModAssignSubmissionRecord, 'assignid' | 'userid'>>,
    siteId?: string,
  ): Promise<AddonModAssignOfflineSubmission[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const records = await db.getRecords<AddonModAssignSubmissionRecord>(ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, conditions);
    return records.map(readSubmissionRecord);
  }

  private async readGrades(
    conditions?: Partial<Pick<AddonModAssignGradeRecord, 'assignid' | 'userid'>>,
    siteId?: string,
  ): Promise<AddonModAssignOfflineGrade[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const records = await db.getRecords<AddonModAssignGradeRecord>(ADDON_MOD_ASSIGN_GRADES_TABLE, conditions);
    return records.map(readGradeRecord);
  }
}

export const AddonModAssignOffline = makeSingletonProxy(AddonModAssignOfflineProvider);

/**
 * Turns a row into what callers work with. It copies the row and leaves the given record
 * untouched, so that one can still serve as the condition in keepRequest.
 */
export const readSubmissionRecord = (record: AddonModAssignSubmissionRecord): AddonModAssignOfflineSubmission => ({
  ...record,
  plugindata: CoreTextUtils.parseJSON(record.plugindata, {}),
});

export const readGradeRecord = (record: AddonModAssignGradeRecord): AddonModAssignOfflineGrade => ({
  ...record,
  plugindata: CoreTextUtils.parseJSON(record.plugindata, {}),
  outcomes: CoreTextUtils.parseJSON(record.outcomes, {}),
});

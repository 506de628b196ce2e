import { Injectable } from '@angular/core';
import { isSameVersion } from '@/core/classes/arrived';
import { changedOnSite } from '@/core/classes/errors/changed-on-site';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { storeRows } from '@/core/classes/waiting-row';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED,
  ADDON_MOD_ASSIGN_COMPONENT,
  ADDON_MOD_ASSIGN_MANUAL_SYNCED,
  ADDON_MOD_ASSIGN_SYNC_INTERVAL,
  AddonModAssignSubmissionStatuses,
} from '../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatusOptions,
  AddonModAssignSyncedEventData,
  AddonModAssignSyncResult,
} from '../types';
import { AddonModAssign } from './assign';
import { AddonModAssignHelper } from './assign-helper';
import {
  AddonModAssignOffline,
  type AddonModAssignOfflineGrade,
  type AddonModAssignOfflineSubmission,
  readGradeRecord,
  readSubmissionRecord,
} from './assign-offline';
import { findWorkOnSite, getSavedWork, isGradeOnSite, noteSentWork } from './assign-sync/arrived';
import { getSelectedScaleId, takeNewerGrades } from './assign-sync/newer-grades';
import { readWaitingGrades, shareGrades } from './assign-sync/shared-grades';
import { restoreComment } from './assign-sync/written-comment';
import { readGradebook } from './assign/gradebook';
import { hidesNames } from './assign/states';
import {
  ADDON_MOD_ASSIGN_GRADES_TABLE,
  ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
  type AddonModAssignGradeRecord,
  type AddonModAssignSubmissionRecord,
} from './database';
import { AddonModAssignSubmissionDelegate } from './submission-delegate';

const SUBMISSIONS: CoreCourseActivityTable<AddonModAssignSubmissionRecord> = {
  table: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
  idColumn: 'assignid',
  getTexts: (record) => getTexts(readSubmissionRecord(record)),
  getFolders: async ({ assignid, userid }, siteId) => [
    await AddonModAssignOffline.getSubmissionFolder(assignid, userid, siteId),
  ],
};
const GRADES: CoreCourseActivityTable<AddonModAssignGradeRecord> = {
  table: ADDON_MOD_ASSIGN_GRADES_TABLE,
  idColumn: 'assignid',
  getTexts: (record) => getTexts(readGradeRecord(record)),
};

/** Sends the submissions and grades that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModAssignSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_ASSIGN_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_ASSIGN_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_ASSIGN_SYNC_INTERVAL;
  protected override componentTranslatableString = 'assign';
  protected override readonly tables = [SUBMISSIONS, GRADES];

  readonly getSelectedScaleId = getSelectedScaleId;

  constructor() {
    super('AddonModAssignSyncProvider');
  }

  /** Name under which the sync of one user's grade is blocked while a teacher works on it. */
  getGradeSyncId(assignId: number, userId: number): string {
    return `assignGrade#${assignId}#${userId}`;
  }

  hasDataToSync(assignId: number, siteId?: string): Promise<boolean> {
    return AddonModAssignOffline.hasAssignOfflineData(assignId, siteId);
  }

  /** @param force Whether to include assignments that were synchronised only a short time ago. */
  async syncAllAssignments(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites(
      'all assignments',
      async (id) => {
        const assignIds = await AddonModAssignOffline.getAllAssigns(id);
        await CoreUtils.allPromises(
          assignIds.map(async (assignId) => {
            const result = await this.syncUnlessDeleted(assignId, id, () =>
              force ? this.syncAssign(assignId, id) : this.syncAssignIfNeeded(assignId, id),
            );
            if (!result?.updated) return;
            const { warnings, gradesBlocked } = result;
            const data: AddonModAssignSyncedEventData = { assignId, warnings, gradesBlocked };
            // the warnings are shown when the user opens the assignment
            await this.keepSyncWarnings(assignId, warnings, id);
            CoreEvents.trigger(ADDON_MOD_ASSIGN_AUTO_SYNCED, data, id);
          }),
        );
      },
      siteId,
    );
  }

  override async isSyncNeeded(assignId: number, siteId?: string): Promise<boolean> {
    return (
      (await super.isSyncNeeded(assignId, siteId)) ||
      this.hasChangedSinceSync(assignId, (await this.getWaiting(assignId, siteId)).flat(), siteId)
    );
  }

  async syncAssignIfNeeded(assignId: number, siteId?: string): Promise<AddonModAssignSyncResult | undefined> {
    return (await this.isSyncNeeded(assignId, siteId)) ? this.syncAssign(assignId, siteId) : undefined;
  }

  async syncAssign(assignId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModAssignSyncResult> {
    return this.startSync(assignId, siteId, () => this.performSync(assignId, siteId), ADDON_MOD_ASSIGN_COMPONENT);
  }

  /**
   * Syncs for a page that shows the assignment. Other pages are told by an event, and the user is told about work that
   * the site has refused. Never fails.
   */
  async syncForPage(
    assignId: number,
    page: Pick<AddonModAssignSyncedEventData, 'context' | 'submitId'>,
  ): Promise<void> {
    // if the sync fails, the work waits for the next one
    const result = await CoreUtils.ignoreErrors(this.syncAssign(assignId));
    await this.showSyncWarnings(assignId);
    if (!result?.updated) return;
    const { warnings, gradesBlocked } = result;
    const data: AddonModAssignSyncedEventData = { assignId, warnings, gradesBlocked, ...page };
    void CoreRefusedWork.showWarnings(warnings);
    CoreEvents.trigger(ADDON_MOD_ASSIGN_MANUAL_SYNCED, data, CoreSites.getCurrentSiteId());
  }

  private async performSync(assignId: number, siteId: string): Promise<AddonModAssignSyncResult> {
    // views that can't be sent wait for the next sync
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_ASSIGN_COMPONENT, assignId, siteId));

    const result: AddonModAssignSyncResult = { warnings: [], updated: false, gradesBlocked: [] };
    const [submissions, grades] = await this.getWaiting(assignId, siteId);
    const courseId = [...submissions, ...grades][0]?.courseid;
    if (courseId !== undefined) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      const assign = await AddonModAssign.getAssignmentById(courseId, assignId, { siteId });
      const isForGroups = assign.teamsubmission && grades.some(({ applytoall }) => applytoall);
      const graded = isForGroups ? await this.shareGrades(assign, siteId) : grades.map(({ userid }) => userid);
      try {
        await this.waitForChanges(
          assignId,
          result,
          [
            ...submissions.map((submission) => this.syncSubmission(assign, submission, result, siteId)),
            ...graded.map((userId) => this.syncGrade(assign, userId, result, siteId)),
          ],
          siteId,
        );
      } finally {
        if (result.updated)
          await CoreUtils.ignoreErrors(AddonModAssign.invalidateContent(assign.cmid, courseId, siteId));
      }
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(assignId, siteId));
    return result;
  }

  /** The submissions and the grades. */
  private getWaiting(
    assignId: number,
    siteId?: string,
  ): Promise<[AddonModAssignOfflineSubmission[], AddonModAssignOfflineGrade[]]> {
    return Promise.all([
      CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissions(assignId, siteId), []),
      CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissionsGrade(assignId, siteId), []),
    ]);
  }

  /** Sends the work of a user first, and then the request to grade it. */
  private async syncSubmission(
    assign: AddonModAssignAssign,
    stored: AddonModAssignOfflineSubmission,
    result: AddonModAssignSyncResult,
    siteId: string,
  ): Promise<void> {
    const { userid } = stored;
    const options = this.fromNetwork(assign, userid, siteId);
    const row = { ...SUBMISSIONS, siteId, key: { assignid: assign.id, userid } };
    let submission = await this.getSubmission(assign, options),
      isRead = true,
      sent: AddonModAssignOfflineSubmission | undefined;
    if (submission && Object.keys(stored.plugindata).length) await noteSentWork(assign, submission, stored, siteId);
    const isDone = await this.sendStoredChange(result, assign.name, row, async (record) => {
      if (!isRead) submission = await this.getSubmission(assign, options);
      // what is sent changes the submission on the site, so it has to be read again for the next change
      isRead = false;
      sent = readSubmissionRecord(record);
      const submits = !!assign.submissiondrafts && !!sent.submitted;
      if (!Object.keys(sent.plugindata).length) {
        if (submits) await this.sendRequest(assign, submission, sent, options);
        return;
      }

      await this.sendWork(assign, submission, sent, options, result);
      // only the request to grade the work is left
      if (submits) await AddonModAssignOffline.keepRequest(record, siteId);
    });
    if (isDone && sent) await this.deletePluginData(assign, submission, sent, siteId);
  }

  private async sendWork(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    offline: AddonModAssignOfflineSubmission,
    options: AddonModAssignSubmissionStatusOptions,
    result: AddonModAssignSyncResult,
  ): Promise<void> {
    const siteId = options.siteId!;
    // what only plugins of the site know has no handler until its account is open
    const isKnown = submission?.plugins?.every(({ type }) => AddonModAssignSubmissionDelegate.hasHandler(type)) ?? true;
    if (!isKnown && siteId !== CoreSites.getCurrentSiteId()) throw new CoreError(Translate.instant('core.workwaits'));

    const pluginData: AddonModAssignPluginData = {};
    const data = Object.entries(offline.plugindata);
    const unwanted = data.filter(([name]) => !submission?.plugins?.some(({ type }) => name.startsWith(type)));
    const keepUnwanted = (): Promise<void> =>
      this.keepUnwanted(assign, { ...offline, plugindata: Object.fromEntries(unwanted) }, result, siteId);
    if (!submission || hasChanged(submission, offline)) {
      const found = await findWorkOnSite(assign, offline, options);
      // the work had arrived before, and only the site's answer was lost
      if (found === 'same' && unwanted.length < data.length) return keepUnwanted();
      if (!submission || found !== 'earlier') throw changedOnSite('addon.mod_assign.warningsubmissionmodified');
    }
    await Promise.all(
      (submission.plugins ?? []).map((plugin) =>
        AddonModAssignSubmissionDelegate.preparePluginSyncData(assign, submission, plugin, offline, pluginData, siteId),
      ),
    );
    // by now, the assignment wants another kind of work
    if (!Object.keys(pluginData).length) throw changedOnSite('core.warningofflinedatadeletedreason');
    const saved = await getSavedWork(assign, submission, offline, siteId);
    await AddonModAssign.saveSubmissionOnline(assign.id, pluginData, siteId, saved);
    await keepUnwanted();
  }

  /** Keeps for the user what the assignment doesn't take any more, beside the rest of the work. */
  private async keepUnwanted(
    { id, name }: AddonModAssignAssign,
    unwanted: AddonModAssignOfflineSubmission,
    { warnings }: AddonModAssignSyncResult,
    siteId: string,
  ): Promise<void> {
    const texts = getTexts(unwanted).filter((text) => typeof text === 'string' && !CoreTextUtils.htmlIsBlank(text));
    const hasFiles = Object.values(unwanted.plugindata).some((value) => (value as { offline?: number }).offline);
    const folders = hasFiles ? [await AddonModAssignOffline.getSubmissionFolder(id, unwanted.userid, siteId)] : [];
    if (texts.length || hasFiles) await this.keepRefusedPart(warnings, name, { siteId, texts, folders });
  }

  private async sendRequest(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    offline: AddonModAssignOfflineSubmission,
    options: AddonModAssignSubmissionStatusOptions,
  ): Promise<void> {
    // The work is submitted already: the request had arrived before, perhaps in the same second as the last save, so
    // that the time of the change doesn't show it.
    if (submission?.status === AddonModAssignSubmissionStatuses.SUBMITTED) return;
    if (submission && hasChanged(submission, offline) && (await findWorkOnSite(assign, offline, options)) === 'other')
      // nobody may take his work for submitted
      throw changedOnSite('addon.mod_assign.warningsubmissionmodified', 'addon.mod_assign.submissionstatus_draft');
    await AddonModAssign.submitForGradingOnline(assign.id, !!offline.submissionstatement, options.siteId);
  }

  private async deletePluginData(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    offline: AddonModAssignOfflineSubmission,
    siteId: string,
  ): Promise<void> {
    // When there is no submission on the site, any of the plugins may have left files on the device.
    const owner = submission ?? { ...AddonModAssignHelper.createEmptySubmission(), userid: offline.userid };
    const plugins = submission?.plugins ?? AddonModAssignHelper.getPluginsEnabled(assign, 'assignsubmission');
    await Promise.all(
      plugins.map((plugin) =>
        AddonModAssignSubmissionDelegate.deletePluginOfflineData(assign, owner, plugin, offline, siteId),
      ),
    );
  }

  /**
   * What a whole group got becomes a grade of each member, together with what he got before or after it. So everybody is
   * graded by himself, as without groups, and no order matters. Answers whose grades can be sent now.
   */
  private async shareGrades(assign: AddonModAssignAssign, siteId: string): Promise<number[]> {
    const students = await AddonModAssignHelper.getParticipants(assign, 0, this.fromNetwork(assign, 0, siteId));
    const blocked = students.find(({ id }) =>
      CoreSync.holdsUp(ADDON_MOD_ASSIGN_COMPONENT, this.getGradeSyncId(assign.id, id), siteId),
    );
    // the form that is open doesn't know what its student gets with the group
    if (blocked) return [blocked.id];

    const grades = shareGrades(await readWaitingGrades(assign.id, siteId), students);
    await storeRows([...grades.values()].map((record) => ({ siteId, table: GRADES.table, record })));
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecordsSelect(GRADES.table, 'assignid = ? AND userid < 0', [assign.id]);
    return [...grades.keys()];
  }

  private async syncGrade(
    assign: AddonModAssignAssign,
    userid: number,
    result: AddonModAssignSyncResult,
    siteId: string,
  ): Promise<void> {
    if (CoreSync.holdsUp(ADDON_MOD_ASSIGN_COMPONENT, this.getGradeSyncId(assign.id, userid), siteId)) {
      const $a = Translate.instant('addon.mod_assign.syncblockedusercomponent');
      this.logger.error(Translate.instant('core.errorsyncblocked', { $a }));
      result.gradesBlocked.push(userid);
      return;
    }

    const options = this.fromNetwork(assign, userid, siteId);
    const row = { ...GRADES, siteId, key: { assignid: assign.id, userid } };
    const [{ feedback, lastattempt }, gradebook, student] = await Promise.all([
      AddonModAssign.getSubmissionStatus(assign.id, options),
      readGradebook(assign, userid, true, siteId),
      hidesNames(assign) ? undefined : CoreUtils.ignoreErrors(CoreUser.getProfile(userid, assign.course, true, siteId)),
    ]);
    // a teacher who has graded many has to know whose grade was refused
    const name = student ? `${assign.name}: ${CoreTextUtils.escapeHTML(student.fullname)}` : assign.name;
    await this.sendStoredChange(result, name, row, async (record) => {
      const stored = readGradeRecord(record);
      const offline = await restoreComment(stored, options);
      const { grade, outcomes } = takeNewerGrades(gradebook, offline);
      // who had no grade before has no feedback either, but there may be drafts of it
      const plugins = feedback?.plugins ?? AddonModAssignHelper.getPluginsEnabled(assign, 'assignfeedback');
      /** The site takes the grade without the comment, and doesn't say so. */
      const keepUnwanted = async (): Promise<void> => {
        const texts = getTexts(offline).filter((text) => !!text);
        if (texts.length && !plugins.some(({ type }) => type === 'comments'))
          await this.keepRefusedPart(result.warnings, name, { siteId, texts });
      };
      if ((feedback?.gradeddate || feedback?.grade?.timemodified || 0) > offline.timemodified) {
        // the grade had arrived before, and only the site's answer was lost
        const readingStrategy = CoreSitesReadingStrategy.AS_WRITTEN;
        const written = await AddonModAssign.getSubmissionStatus(assign.id, { ...options, readingStrategy });
        if (await isGradeOnSite(written.feedback, offline, siteId)) return keepUnwanted();
        throw changedOnSite('addon.mod_assign.warningsubmissiongrademodified');
      }
      // the site may have added the attempt before, when the line was too bad to hear so
      const current = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
      const hasNewAttempt = !!current && offline.attemptnumber >= 0 && current.attemptnumber > offline.attemptnumber;
      await AddonModAssign.submitGradingFormOnline(
        assign.id,
        userid,
        grade,
        offline.attemptnumber,
        !!offline.addattempt && !hasNewAttempt,
        offline.workflowstate,
        !!offline.applytoall,
        outcomes,
        offline.plugindata,
        siteId,
        assign.course,
      );
      await keepUnwanted();
      const drafted = { ...AddonModAssignHelper.createEmptyFeedback(), plugins };
      // the site has the grade, so errors of these calls don't matter
      const drafts = await CoreUtils.ignoreErrors(
        AddonModAssignHelper.prepareFeedbackPluginData(assign.id, userid, drafted, siteId),
      );
      // what the teacher has written since is not sent yet
      if (isSameVersion(drafts, stored.plugindata))
        await CoreUtils.ignoreErrors(
          AddonModAssignHelper.discardFeedbackPluginData(assign.id, userid, drafted, siteId),
        );
    });
  }

  private async getSubmission(
    assign: AddonModAssignAssign,
    options: AddonModAssignSubmissionStatusOptions,
  ): Promise<AddonModAssignSubmission | undefined> {
    try {
      const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, options);
      return AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
    } catch (error) {
      // A plain error, as the site's refusal to show the submission must not count as a refusal of the work.
      throw new CoreError(CoreTextUtils.getErrorMessageFromError(error) ?? '');
    }
  }

  private fromNetwork(
    { cmid }: AddonModAssignAssign,
    userId: number,
    siteId: string,
  ): AddonModAssignSubmissionStatusOptions {
    return { userId, cmId: cmid, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
  }
}

export const AddonModAssignSync = makeSingletonProxy(AddonModAssignSyncProvider);

/** Whether the submission on the site has changed since the work on the device was begun. */
const hasChanged = (
  { timemodified }: AddonModAssignSubmission,
  { onlinetimemodified }: AddonModAssignOfflineSubmission,
): boolean => onlinetimemodified !== timemodified;

/** What was written in the editors of the plugins. */
const getTexts = ({ plugindata }: AddonModAssignOfflineSubmission | AddonModAssignOfflineGrade): unknown[] =>
  Object.values(plugindata).map((value) => (value as { text?: unknown } | undefined)?.text);

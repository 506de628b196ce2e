import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreCourseActivitySyncBaseProvider } from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_ASSIGN_AUTO_SYNCED, ADDON_MOD_ASSIGN_COMPONENT, ADDON_MOD_ASSIGN_MANUAL_SYNCED, ADDON_MOD_ASSIGN_SYNC_INTERVAL,
} from '../constants';
import type {
  AddonModAssignAssign, AddonModAssignPluginData, AddonModAssignSubmission, AddonModAssignSubmissionStatusOptions, AddonModAssignSyncedEventData,
  AddonModAssignSyncResult,
} from '../types';
import { AddonModAssign } from './assign';
import { AddonModAssignHelper } from './assign-helper';
import { AddonModAssignOffline, type AddonModAssignOfflineGrade, type AddonModAssignOfflineSubmission } from './assign-offline';
import { getSelectedScaleId, takeNewerGrades } from './assign-sync/newer-grades';
import { AddonModAssignSubmissionDelegate } from './submission-delegate';

/** Stands for the time of a change that this device has made itself a moment ago. */
const OWN_CHANGE = -1;

/** Sends the submissions and grades that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModAssignSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_ASSIGN_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_ASSIGN_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_ASSIGN_SYNC_INTERVAL;
  protected override componentTranslatableString = 'assign';

  readonly getSelectedScaleId = getSelectedScaleId;

  constructor() {
    super('AddonModAssignSyncProvider');
  }

  /** By what the grade of a user is blocked while a teacher works on it. */
  getGradeSyncId(assignId: number, userId: number): string {
    return `assignGrade#${assignId}#${userId}`;
  }

  hasDataToSync(assignId: number, siteId?: string): Promise<boolean> {
    return AddonModAssignOffline.hasAssignOfflineData(assignId, siteId);
  }

  /** @param force Whether to sync also those that were synced a moment ago. */
  async syncAllAssignments(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all assignments', async (id) => {
      const assignIds = await AddonModAssignOffline.getAllAssigns(id);
      await CoreUtils.allPromises(assignIds.map(async (assignId) => {
        const result = await (force ? this.syncAssign(assignId, id) : this.syncAssignIfNeeded(assignId, id));
        if (!result?.updated) return;
        const { warnings, gradesBlocked } = result, data: AddonModAssignSyncedEventData = { assignId, warnings, gradesBlocked };
        CoreEvents.trigger(ADDON_MOD_ASSIGN_AUTO_SYNCED, data, id);
      }));
    }, siteId);
  }

  async syncAssignIfNeeded(assignId: number, siteId?: string): Promise<AddonModAssignSyncResult | undefined> {
    return await this.isSyncNeeded(assignId, siteId) ? this.syncAssign(assignId, siteId) : undefined;
  }

  async syncAssign(assignId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModAssignSyncResult> {
    return this.startSync(assignId, siteId, () => this.performSync(assignId, siteId), ADDON_MOD_ASSIGN_COMPONENT);
  }

  private async performSync(assignId: number, siteId: string): Promise<AddonModAssignSyncResult> {
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_ASSIGN_COMPONENT, assignId, siteId)); // they wait for the next time

    const result: AddonModAssignSyncResult = { warnings: [], updated: false, gradesBlocked: [] };
    const [submissions, grades] = await Promise.all([
      CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissions(assignId, siteId), []),
      CoreUtils.ignoreErrors(AddonModAssignOffline.getAssignSubmissionsGrade(assignId, siteId), []),
    ]);
    const courseId = [...submissions, ...grades][0]?.courseid;
    if (courseId !== undefined) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      const assign = await AddonModAssign.getAssignmentById(courseId, assignId, { siteId });
      try {
        await CoreUtils.allPromises([
          ...submissions.map((submission) => this.syncSubmission(assign, submission, result, siteId)),
          ...grades.map((grade) => this.syncGrade(assign, grade, result, siteId)),
        ]);
      } finally {
        if (result.updated) await CoreUtils.ignoreErrors(AddonModAssign.invalidateContent(assign.cmid, courseId, siteId));
      }
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(assignId, siteId));
    return result;
  }

  private async syncSubmission(
    assign: AddonModAssignAssign, offline: AddonModAssignOfflineSubmission, result: AddonModAssignSyncResult, siteId: string,
  ): Promise<void> {
    const options = this.fromNetwork(assign, offline.userid, siteId), submission = await this.getSubmission(assign, options);
    const forget = (): Promise<void> => this.forgetSubmission(assign, submission, offline, siteId);
    const isChanged = submission
      ? offline.onlinetimemodified !== OWN_CHANGE && submission.timemodified !== offline.onlinetimemodified
      : Object.keys(offline.plugindata).length > 0;
    if (isChanged) return this.discard(assign, 'addon.mod_assign.warningsubmissionmodified', result, forget);

    await this.sendChange(result, assign.name, async () => {
      const pluginData: AddonModAssignPluginData = {}, submits = !!assign.submissiondrafts && !!offline.submitted;
      await Promise.all((submission?.plugins ?? []).map((plugin) => (
        AddonModAssignSubmissionDelegate.preparePluginSyncData(assign, submission!, plugin, offline, pluginData, siteId)
      )));
      if (Object.keys(pluginData).length) {
        await AddonModAssign.saveSubmissionOnline(assign.id, pluginData, siteId);
        if (submits) await this.noteSaved(assign, offline, options);
      }
      if (submits) await AddonModAssign.submitForGradingOnline(assign.id, !!offline.submissionstatement, siteId);
    }, forget);
    void CoreUtils.ignoreErrors(AddonModAssign.getSubmissionStatus(assign.id, options)); // for the next time without a connection
  }

  /** Only the request to submit is left to be sent. If that fails, the next sync must not take this one's change for somebody else's. */
  private async noteSaved(
    assign: AddonModAssignAssign, offline: AddonModAssignOfflineSubmission, options: AddonModAssignSubmissionStatusOptions,
  ): Promise<void> {
    const saved = await CoreUtils.ignoreErrors(this.getSubmission(assign, options));
    const rest = { ...offline, plugindata: {}, onlinetimemodified: saved?.timemodified ?? OWN_CHANGE };
    await AddonModAssignOffline.storeSubmission(rest, options.siteId);
  }

  private async forgetSubmission(
    assign: AddonModAssignAssign, submission: AddonModAssignSubmission | undefined, offline: AddonModAssignOfflineSubmission, siteId: string,
  ): Promise<void> {
    await AddonModAssignOffline.deleteSubmission(assign.id, offline.userid, siteId);
    // without a submission, any plugin may have left something
    const owner = submission ?? { ...AddonModAssignHelper.createEmptySubmission(), userid: offline.userid };
    const plugins = submission?.plugins ?? AddonModAssignHelper.getPluginsEnabled(assign, 'assignsubmission');
    await Promise.all(plugins.map((plugin) => AddonModAssignSubmissionDelegate.deletePluginOfflineData(assign, owner, plugin, offline, siteId)));
  }

  private async syncGrade(
    assign: AddonModAssignAssign, offline: AddonModAssignOfflineGrade, result: AddonModAssignSyncResult, siteId: string,
  ): Promise<void> {
    const { userid } = offline, forget = (): Promise<void> => AddonModAssignOffline.deleteSubmissionGrade(assign.id, userid, siteId);
    if (CoreSync.isBlocked(ADDON_MOD_ASSIGN_COMPONENT, this.getGradeSyncId(assign.id, userid), siteId)) {
      const $a = Translate.instant('addon.mod_assign.syncblockedusercomponent') as string;
      this.logger.error(Translate.instant('core.errorsyncblocked', { $a }));
      result.gradesBlocked.push(userid);
      return;
    }

    const options = this.fromNetwork(assign, userid, siteId), { feedback } = await AddonModAssign.getSubmissionStatus(assign.id, options);
    if ((feedback?.gradeddate || feedback?.grade?.timemodified || 0) > offline.timemodified) {
      return this.discard(assign, 'addon.mod_assign.warningsubmissiongrademodified', result, forget);
    }

    const { grade, outcomes } = await takeNewerGrades(assign, offline, siteId);
    await this.sendChange(result, assign.name, async () => {
      await AddonModAssign.submitGradingFormOnline(
        assign.id, userid, grade, offline.attemptnumber, !!offline.addattempt, offline.workflowstate, !!offline.applytoall, outcomes,
        offline.plugindata, siteId,
      );
      // the grade has arrived, whatever comes of these
      await CoreUtils.allPromisesIgnoringErrors([
        feedback && AddonModAssignHelper.discardFeedbackPluginData(assign.id, userid, feedback, siteId),
        AddonModAssign.getSubmissionStatus(assign.id, options),
      ]);
    }, forget);
  }

  /** Drops a change because the site has a newer one. */
  private async discard(assign: AddonModAssignAssign, reason: string, result: AddonModAssignSyncResult, forget: () => Promise<void>): Promise<void> {
    this.addOfflineDataDeletedWarning(result.warnings, assign.name, Translate.instant(reason));
    result.updated = true;
    await forget();
  }

  private async getSubmission(
    assign: AddonModAssignAssign, options: AddonModAssignSubmissionStatusOptions,
  ): Promise<AddonModAssignSubmission | undefined> {
    const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, options);
    return AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  }

  private fromNetwork({ cmid }: AddonModAssignAssign, userId: number, siteId: string): AddonModAssignSubmissionStatusOptions {
    return { userId, cmId: cmid, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
  }
}

export const AddonModAssignSync = makeSingletonProxy(AddonModAssignSyncProvider);

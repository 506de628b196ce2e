/*
 * Sends submissions, assessments and evaluations that were stored on the device to the site,
 * workshop by workshop. A sync reads the waiting rows of one workshop and starts a handler for
 * each submission, assessment or evaluation they concern. Each handler reads the site's copy
 * first: if that is older than the stored change, the change is sent; if not, it counts as done
 * when the site already has the same work, and as a conflict otherwise. The handlers share one
 * result object, whose updated flag decides whether cached content is invalidated and whether the
 * automatic sync announces itself.
 */
import { Injectable } from '@angular/core';
import { beginSending, getSent } from '@/core/classes/arrived';
import { changedOnSite } from '@/core/classes/errors/changed-on-site';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { describeWork, isGone } from '@/core/classes/sync-base';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { restoreUntouched } from '@/core/features/editor/classes/untouched-texts';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  ADDON_MOD_WORKSHOP_MANUAL_SYNCED,
  ADDON_MOD_WORKSHOP_SYNC_INTERVAL,
  AddonModWorkshopAction as Action,
  AddonModWorkshopSubmissionType,
} from '../constants';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopReadOptions,
  AddonModWorkshopSubmission,
  AddonModWorkshopSyncResult,
  AddonModWorkshopWork,
  AddonModWorkshopWorkshop,
} from '../types';
import * as tables from './database';
import { AddonModWorkshop } from './workshop';
import { AddonModWorkshopHelper } from './workshop-helper';
import {
  AddonModWorkshopOffline,
  type AddonModWorkshopOfflineAssessment,
  type AddonModWorkshopOfflineSubmission,
} from './workshop-offline';
import { storeAssessment, storeEvaluation, storeFilledIn, storeWork } from './workshop/stored-answers';
import * as arrived from './workshop-sync/arrived';

/**
 * One workshop can have several rows here, told apart by action and submission, so the workshop id
 * alone does not identify a row.
 */
const SUBMISSIONS: CoreCourseActivityTable<tables.AddonModWorkshopSubmissionRecord> = {
  table: tables.ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
  idColumn: 'workshopid',
  getTexts: ({ title, content }) => [title, content],
  // A deletion carries no attachments, so it names no folder. The other actions name the
  // workshop's submission folder, which keeps the files together with the texts if the site
  // refuses them.
  getFolders: async ({ workshopid, action }, siteId) =>
    action === Action.DELETE ? [] : [await AddonModWorkshopOffline.getSubmissionFolder(workshopid, siteId)],
};
const ASSESSMENTS: CoreCourseActivityTable<tables.AddonModWorkshopAssessmentRecord> = {
  table: tables.ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
  idColumn: 'workshopid',
  // The texts sit inside the parsed form data rather than in columns. getComments is a constant
  // declared further down, which works because this function only runs once the whole module has
  // been loaded.
  getTexts: (record) => getComments(AddonModWorkshopOffline.parseAssessmentRecord(record)),
  getFolders: async ({ workshopid, assessmentid }, siteId) => [
    await AddonModWorkshopOffline.getAssessmentFolder(workshopid, assessmentid, siteId),
  ],
};
const SUBMISSION_EVALUATIONS: CoreCourseActivityTable<tables.AddonModWorkshopEvaluateSubmissionRecord> = {
  table: tables.ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
  idColumn: 'workshopid',
  getTexts: ({ feedbacktext }) => [feedbacktext],
};
const ASSESSMENT_EVALUATIONS: CoreCourseActivityTable<tables.AddonModWorkshopEvaluateAssessmentRecord> = {
  table: tables.ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
  idColumn: 'workshopid',
  getTexts: ({ feedbacktext }) => [feedbacktext],
};

/** Sends what people have done in workshops without a connection. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModWorkshopSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_WORKSHOP_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_WORKSHOP_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_WORKSHOP_SYNC_INTERVAL;
  protected override componentTranslatableString = 'workshop';
  protected override readonly tables = [SUBMISSIONS, ASSESSMENTS, SUBMISSION_EVALUATIONS, ASSESSMENT_EVALUATIONS];

  constructor() {
    super('AddonModWorkshopSyncProvider');
  }

  hasDataToSync(workshopId: number, siteId?: string): Promise<boolean> {
    return AddonModWorkshopOffline.hasWorkshopOfflineData(workshopId, siteId);
  }

  /** @param force Whether to sync also those that were synced a moment ago. */
  async syncAllWorkshops(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites(
      'all workshops',
      async (id) => {
        const workshopIds = await AddonModWorkshopOffline.getAllWorkshops(id);
        await CoreUtils.allPromises(
          workshopIds.map(async (workshopId) => {
            // With force, the check for a recent sync is skipped. Without it the result can be
            // undefined, which means that no sync was needed, and then neither warnings nor an
            // event follow.
            const result = await this.syncUnlessDeleted(workshopId, id, () =>
              force ? this.syncWorkshop(workshopId, id) : this.syncWorkshopIfNeeded(workshopId, id),
            );
            // the workshop shows them when it is opened
            if (result) await this.keepSyncWarnings(workshopId, result.warnings, id);
            // The event comes after the warnings have been kept, so a listener that looks them up
            // can already find them. A sync that changed nothing stays silent, even if it has
            // warnings.
            if (result?.updated)
              CoreEvents.trigger(ADDON_MOD_WORKSHOP_AUTO_SYNCED, { workshopId, warnings: result.warnings }, id);
          }),
        );
      },
      siteId,
    );
  }

  /**
   * Resolves with undefined when no sync is due, which differs from a sync that ran and found
   * nothing to send: that one gives a result with updated set to false.
   */
  async syncWorkshopIfNeeded(workshopId: number, siteId?: string): Promise<AddonModWorkshopSyncResult | undefined> {
    return (await this.isSyncNeeded(workshopId, siteId)) ? this.syncWorkshop(workshopId, siteId) : undefined;
  }

  async syncWorkshop(workshopId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModWorkshopSyncResult> {
    return this.startSync(workshopId, siteId, () => this.performSync(workshopId, siteId), ADDON_MOD_WORKSHOP_COMPONENT);
  }

  /**
   * Sends the views first, then reads the four kinds of waiting work and handles them together.
   * The sync time is set last, so a failure while sending leaves it as it was.
   */
  private async performSync(workshopId: number, siteId: string): Promise<AddonModWorkshopSyncResult> {
    // views that can't be sent wait for the next sync
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_WORKSHOP_COMPONENT, workshopId, siteId));

    const result: AddonModWorkshopSyncResult = { warnings: [], updated: false };
    // Each kind falls back to an empty list, so a table that can't be read does not keep the other
    // three kinds from being sent.
    const [actions, assessments, submissionEvaluations, assessmentEvaluations] = await Promise.all([
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getSubmissions(workshopId, siteId), []),
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getAssessments(workshopId, siteId), []),
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getEvaluateSubmissions(workshopId, siteId), []),
      CoreUtils.ignoreErrors(AddonModWorkshopOffline.getEvaluateAssessments(workshopId, siteId), []),
    ]);
    // Any waiting row will do, since they all belong to the same workshop and so to the same
    // course. Undefined means that nothing is waiting: the connection check and the reading of the
    // workshop are then skipped, but the sync time is still set.
    const courseId = [...actions, ...assessments, ...submissionEvaluations, ...assessmentEvaluations][0]?.courseid;
    if (courseId !== undefined) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      const workshop = await AddonModWorkshop.getWorkshopById(courseId, workshopId, { siteId });
      try {
        // Rows about the same submission go to a single call, because their order matters;
        // everything else can run side by side. For example, an update and a deletion of
        // submission 7 plus one assessment make two tasks, not three.
        await this.waitForChanges(
          workshopId,
          result,
          [
            ...CoreUtils.uniqueArray(actions.map(({ submissionid }) => submissionid)).map((id) =>
              this.syncSubmission(
                workshop,
                actions.filter(({ submissionid }) => submissionid === id),
                result,
                siteId,
              ),
            ),
            ...assessments.map(({ assessmentid }) => this.syncAssessment(workshop, assessmentid, result, siteId)),
            ...submissionEvaluations.map(({ submissionid }) =>
              this.syncEvaluateSubmission(workshop, submissionid, result, siteId),
            ),
            ...assessmentEvaluations.map(({ assessmentid }) =>
              this.syncEvaluateAssessment(workshop, assessmentid, result, siteId),
            ),
          ],
          siteId,
        );
      } finally {
        // This runs after failures too: if one task succeeded before another threw, the cached
        // content is already out of date. An error of the invalidation itself is ignored, so it
        // can't hide the one that is on its way to the caller.
        if (result.updated) {
          await CoreUtils.ignoreErrors(AddonModWorkshop.invalidateContentById(workshopId, courseId, siteId));
        }
      }
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(workshopId, siteId));
    return result;
  }

  /** Sends what was done to one submission, in that order. What the site refuses stays: it is the user's work. */
  private async syncSubmission(
    workshop: AddonModWorkshopWorkshop,
    actions: AddonModWorkshopOfflineSubmission[],
    result: AddonModWorkshopSyncResult,
    siteId: string,
  ): Promise<void> {
    // of a change and a deletion in the same second, the change came first
    const isDeletion = ({ action }: AddonModWorkshopOfflineSubmission): number => Number(action === Action.DELETE);
    // Sorts a copy, so the caller's list keeps its order. With an update and a deletion both at
    // 100, the time difference is 0 and the second part decides: 0 - 1 is negative, so the update
    // goes first.
    const sorted = [...actions].sort(
      (first, second) => first.timemodified - second.timemodified || isDeletion(first) - isDeletion(second),
    );
    // The caller never passes an empty list, so there is a first action. Its time is the earliest
    // one, and the site's copy is compared with that: if the site changed at 150 between local
    // actions at 100 and 200, comparing with 200 would miss the conflict.
    const [{ submissionid, timemodified }] = sorted;
    const db = await CoreSites.getSiteDb(siteId);
    // A submission that was written offline and never sent has no id on the site yet, so there is
    // nothing to look up.
    const onSite = submissionid ? await this.findSubmission(workshop, submissionid, siteId) : undefined;
    // A new submission can't conflict. An existing one does when it is gone from the user's sight
    // or when its time is equal or later: a local change at 100 against a site copy at 100 counts
    // as a conflict. This is settled once, before the loop, because sending an update gives the
    // site's copy a newer time, and a deletion that follows would then look like a conflict.
    const hasChanged = submissionid > 0 && !(onSite && onSite.timemodified < timemodified);

    for (const { action } of sorted) {
      const key = { workshopid: workshop.id, action, submissionid };
      // The rows were read before the site was asked and before earlier actions were sent, so each
      // one is read again just before its turn.
      const [record] = await db.getRecords<tables.AddonModWorkshopSubmissionRecord>(
        tables.ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
        key,
      );
      // the user has taken it back
      if (!record) continue;

      const stored = AddonModWorkshopOffline.parseSubmissionRecord(record);
      // Only a change to a submission that exists on the site has texts there to be restored from.
      // If the new reading finds nothing, the copy read at the start is used instead.
      const offline =
        onSite && action !== Action.DELETE
          ? await restoreUntouched(stored, 'content', async (readingStrategy) => {
              const { title, content, contentfiles } =
                (await this.findSubmission(workshop, submissionid, siteId, readingStrategy)) ?? onSite;
              const text = CoreTextUtils.restorePluginfileUrls(content ?? '', contentfiles);
              return { title: CoreTextUtils.decodeHTML(title), content: CoreTextUtils.formatHtmlLines(text) };
            })
          : stored;
      const files = offline.attachmentsid
        ? await AddonModWorkshopHelper.getSubmissionFilesFromOfflineFilesObject(
            offline.attachmentsid,
            workshop.id,
            siteId,
          )
        : [];
      // Matters only after a conflict. If the submission is gone, a deletion has reached its goal
      // while a change has not; if it is still there, a deletion is unfulfilled and a change
      // counts as arrived when the site's copy matches its texts and files.
      const isOnSite = onSite
        ? action !== Action.DELETE && arrived.isSubmissionOnSite(onSite, { ...offline, files })
        : action === Action.DELETE;
      if (!hasChanged) {
        // Some files of the stored work may already be attached on the site, so the site's list is
        // offered for locating them.
        const current = await AddonModWorkshopHelper.locateFiles(files, async () => onSite?.attachmentfiles);
        await this.sendAction(workshop, offline, takesFiles(workshop) ? current : [], siteId);
        // The workshop may have stopped taking files after the user added some. The texts have
        // then been sent without them, so only the folder is handed over as refused, with an empty
        // list of texts. This has to happen before the stored files are deleted below.
        if (offline.attachmentsid?.offline && !takesFiles(workshop)) {
          const folders = await SUBMISSIONS.getFolders!(record, siteId);
          await this.keepRefusedPart(result.warnings, workshop.name, { siteId, texts: [], folders });
        }
      } else if (isOnSite) {
        if (action !== Action.DELETE) await storeWork(workshop.id, submissionid, { ...offline, files }, siteId);
      } else {
        const reason = Translate.instant('addon.mod_workshop.warningsubmissionmodified');
        // The description is made from the row and its folder, so it must be finished before both
        // are deleted further down.
        await this.keepRefusedWork(
          result.warnings,
          workshop.name,
          reason,
          await describeWork(SUBMISSIONS, record, siteId),
        );
      }

      // Reached after sending, after finding the work on the site and after a conflict alike. An
      // error while sending skips it and the deletion below, so the row stays for the next sync.
      result.updated = true;
      // Only these members tell whether the user has changed the submission while it was being sent. Notes about the
      // sending don't count.
      const { title, content, attachmentsid, timemodified: time } = record;
      // If the user edits the title during a slow upload, the row no longer matches these values.
      // Nothing is deleted, the count is 0, and both the newer row and its files wait for the next
      // sync.
      const written = { ...key, title, content, attachmentsid, timemodified: time };
      const isForgotten = (await db.deleteRecords(tables.ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE, written)) > 0;
      if (isForgotten && action !== Action.DELETE)
        await AddonModWorkshopHelper.deleteSubmissionStoredFiles(workshop.id, siteId);
    }
  }

  /**
   * Returns normally only once the site has the work; a throw makes the caller keep the row. What
   * the site accepted is also stored as the user's latest answer, except for a deletion, which
   * leaves nothing to store.
   */
  private async sendAction(
    workshop: AddonModWorkshopWorkshop,
    offline: AddonModWorkshopOfflineSubmission,
    files: CoreFileEntry[],
    siteId: string,
  ): Promise<void> {
    const { action, submissionid, title, content } = offline;
    if (action === Action.DELETE) return AddonModWorkshop.deleteSubmissionOnline(submissionid, siteId, workshop.id);

    // Undefined stands for a workshop that takes no files. One that does gets an upload even when
    // the list is empty.
    const attachmentsId = takesFiles(workshop)
      ? await AddonModWorkshopHelper.uploadOrStoreSubmissionFiles(workshop.id, files, false, siteId)
      : undefined;
    const work = { title, content, files };
    if (action === Action.UPDATE) {
      await AddonModWorkshop.updateSubmissionOnline(submissionid, title, content, attachmentsId, siteId);
      await storeWork(workshop.id, submissionid, work, siteId);
      return;
    }

    // The note has to be written before the request. If the connection breaks after the site has
    // accepted the submission, it is all that lets a later sync recognise the work as its own.
    await AddonModWorkshopOffline.noteSentWork(
      workshop.id,
      await beginSending(arrived.describeWork(work), siteId),
      siteId,
    );
    try {
      const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, title, content, attachmentsId, siteId);
      await storeWork(workshop.id, id, work, siteId);
    } catch (error) {
      // Without an answer from the site, nobody knows whether the submission arrived, so the error
      // goes up and the next sync tries again. Only a refusal by the site is a reason to look for
      // an earlier arrival.
      if (!CoreUtils.isWebServiceError(error)) throw error;
      // The submission may have arrived before, perhaps in an earlier version, if only the site's answer was lost.
      const versions = getSent<AddonModWorkshopWork>(offline)?.versions ?? [];
      // The stored work was read before this attempt was noted, so its versions come from earlier
      // attempts; the present work is added in front of them. If none is found on the site, the
      // refusal stands.
      const handedIn = await arrived.findHandedIn(workshop, [work, ...versions], siteId);
      if (!handedIn) throw error;
      // Suppose text A was sent, the answer was lost, and the user then changed it to B. Adding B
      // is refused, A is found on the site, and an update turns it into B. If B is already there,
      // no update is needed.
      if (!arrived.isLatestOnSite(handedIn, work, versions))
        await AddonModWorkshop.updateSubmissionOnline(handedIn.id, title, content, attachmentsId, siteId);
      await storeWork(workshop.id, handedIn.id, work, siteId);
    }
  }

  /**
   * The callback tells the outcome by how it ends: returning means that the site has the
   * assessment, throwing means that it was not accepted. The stored files are deleted only
   * according to that outcome.
   */
  private async syncAssessment(
    workshop: AddonModWorkshopWorkshop,
    assessmentid: number,
    result: AddonModWorkshopSyncResult,
    siteId: string,
  ): Promise<void> {
    const change = { ...ASSESSMENTS, siteId, key: { workshopid: workshop.id, assessmentid } };
    const onSite = await this.findAssessment(workshop, assessmentid, siteId);
    // The form holds the comments on each aspect, which the assessment itself lacks. A form that
    // is hidden from the user gives undefined, while other failures reject, so they aren't taken
    // for an empty form.
    const findForm = (
      readingStrategy?: CoreSitesReadingStrategy,
    ): Promise<AddonModWorkshopAssessmentForm | undefined> =>
      AddonModWorkshop.getAssessmentForm(
        workshop.id,
        assessmentid,
        fromNetwork(workshop, siteId, readingStrategy),
      ).catch(unlessHidden(undefined));
    const isDone = await this.sendStoredChange(result, workshop.name, change, async (record) => {
      const stored = AddonModWorkshopOffline.parseAssessmentRecord(record);
      const inputdata = await restoreUntouched(stored.inputdata, 'feedbackauthor', async (readingStrategy) => {
        const [assessment, form] = await Promise.all([
          this.findAssessment(workshop, assessmentid, siteId, readingStrategy),
          findForm(readingStrategy),
        ]);
        // Rebuilds the names that the stored form data uses: a comment at index 2 becomes
        // peercomment__idx_2. Empty comments are left out. The extra brackets are needed because
        // flatMap removes one level, and fromEntries needs the pairs intact.
        const comments = Object.entries(form?.current ?? []).flatMap(([index, { peercomment }]) =>
          peercomment ? [[`peercomment__idx_${index}`, peercomment]] : [],
        );
        const { feedbackauthor, feedbackcontentfiles } = assessment ?? {};
        const text = CoreTextUtils.restorePluginfileUrls(feedbackauthor ?? '', feedbackcontentfiles);
        return { ...Object.fromEntries(comments), feedbackauthor: text };
      });
      const offline = { ...stored, inputdata };
      // True as well when the assessment can't be found or has the same time as the stored change.
      // In those cases nothing is sent.
      if (!isOlder(onSite, offline)) {
        // The form is read only when there is an assessment to compare. Without one, the change
        // can't have arrived and ends as a conflict.
        const form = onSite && (await findForm());
        if (onSite && arrived.isAssessmentOnSite({ ...onSite, form }, offline))
          return storeFilledIn(workshop.id, assessmentid, inputdata, onSite.feedbackattachmentfiles ?? [], siteId);
        throw changedOnSite('addon.mod_workshop.warningassessmentmodified');
      }

      // Only an object describes files that are waiting on the device. Any other value, or none,
      // gives an empty list.
      const attachments = inputdata['feedbackauthorattachmentsid'];
      const waiting =
        typeof attachments === 'object'
          ? await AddonModWorkshopHelper.getAssessmentFilesFromOfflineFilesObject(
              attachments,
              workshop.id,
              assessmentid,
              siteId,
            )
          : [];
      const files = await AddonModWorkshopHelper.locateFiles(waiting, async () => onSite?.feedbackattachmentfiles);
      const feedbackauthorattachmentsid = await AddonModWorkshopHelper.uploadOrStoreAssessmentFiles(
        workshop.id,
        assessmentid,
        files,
        false,
        siteId,
      );
      // The order of the spread matters: the id from the upload must replace the object that
      // described the offline files under the same name.
      await AddonModWorkshop.updateAssessmentOnline(
        assessmentid,
        { ...inputdata, feedbackauthorattachmentsid },
        siteId,
      );
      await storeFilledIn(workshop.id, assessmentid, inputdata, files, siteId);
    });
    // A change that wasn't completed still needs its files for the next attempt.
    if (isDone) await AddonModWorkshopHelper.deleteAssessmentStoredFiles(workshop.id, assessmentid, siteId);
  }

  private async syncEvaluateSubmission(
    workshop: AddonModWorkshopWorkshop,
    submissionid: number,
    result: AddonModWorkshopSyncResult,
    siteId: string,
  ): Promise<void> {
    // The key picks one row, so evaluations of other submissions in the same workshop are left
    // alone.
    const change = { ...SUBMISSION_EVALUATIONS, siteId, key: { workshopid: workshop.id, submissionid } };
    const onSite = await this.findSubmission(workshop, submissionid, siteId);
    await this.sendStoredChange(result, workshop.name, change, async (record) => {
      const stored = AddonModWorkshopOffline.parseEvaluateSubmissionRecord(record);
      // The teacher's feedback is called feedbackauthor on the site's submission and feedbacktext
      // in the stored row, so it is renamed here.
      const offline = await restoreUntouched(stored, 'feedbacktext', async (readingStrategy) => {
        const submission = await this.findSubmission(workshop, submissionid, siteId, readingStrategy);
        return { feedbacktext: CoreTextUtils.formatHtmlLines(submission?.feedbackauthor ?? '') };
      });
      // An evaluation has no time of its own here: the time of the submission decides. If the site
      // already shows the same evaluation, its values are stored and nothing is sent again.
      if (!isOlder(onSite, offline)) {
        if (!onSite || !arrived.isSubmissionEvaluationOnSite(onSite, offline))
          throw changedOnSite('addon.mod_workshop.warningsubmissionmodified');
        return storeEvaluation(workshop.id, submissionid, onSite, siteId);
      }
      await AddonModWorkshop.evaluateSubmissionOnline(
        submissionid,
        offline.feedbacktext,
        offline.published,
        offline.gradeover,
        siteId,
        workshop.id,
      );
    });
  }

  /**
   * Works like the evaluation of a submission, but goes by the time of the assessment, and the
   * feedback comes from feedbackreviewer.
   */
  private async syncEvaluateAssessment(
    workshop: AddonModWorkshopWorkshop,
    assessmentid: number,
    result: AddonModWorkshopSyncResult,
    siteId: string,
  ): Promise<void> {
    const change = { ...ASSESSMENT_EVALUATIONS, siteId, key: { workshopid: workshop.id, assessmentid } };
    const onSite = await this.findAssessment(workshop, assessmentid, siteId);
    await this.sendStoredChange(result, workshop.name, change, async (record) => {
      const stored = AddonModWorkshopOffline.parseEvaluateAssessmentRecord(record);
      const offline = await restoreUntouched(stored, 'feedbacktext', async (readingStrategy) => {
        const assessment = await this.findAssessment(workshop, assessmentid, siteId, readingStrategy);
        return { feedbacktext: CoreTextUtils.formatHtmlLines(assessment?.feedbackreviewer ?? '') };
      });
      if (!isOlder(onSite, offline)) {
        if (!onSite || !arrived.isAssessmentEvaluationOnSite(workshop, onSite, offline))
          throw changedOnSite('addon.mod_workshop.warningassessmentmodified');
        // Only the evaluation is stored, not the rest of the assessment, such as the comments that
        // the reviewer wrote.
        const { feedbackreviewer, weight, gradinggradeover } = onSite;
        return storeAssessment(workshop.id, assessmentid, { feedbackreviewer, weight, gradinggradeover }, siteId);
      }
      await AddonModWorkshop.evaluateAssessmentOnline(
        assessmentid,
        offline.feedbacktext,
        offline.weight,
        offline.gradinggradeover,
        siteId,
        workshop.id,
      );
    });
  }

  /**
   * Undefined means that the user can't see the submission any more. A failure that leaves this
   * open rejects instead, so callers don't mistake it for a deletion.
   */
  private findSubmission(
    workshop: AddonModWorkshopWorkshop,
    id: number,
    siteId: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonModWorkshopSubmission | undefined> {
    const options = fromNetwork(workshop, siteId, readingStrategy);
    return findOnSite(
      id,
      () => AddonModWorkshop.getSubmission(workshop.id, id, options),
      () => AddonModWorkshop.getSubmissions(workshop.id, options),
    );
  }

  /**
   * The list to fall back on holds the assessments of a reviewer, not all of those in the
   * workshop.
   */
  private findAssessment(
    workshop: AddonModWorkshopWorkshop,
    id: number,
    siteId: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonModWorkshopAssessment | undefined> {
    const options = fromNetwork(workshop, siteId, readingStrategy);
    return findOnSite(
      id,
      () => AddonModWorkshop.getAssessment(workshop.id, id, options),
      () => AddonModWorkshop.getReviewerAssessments(workshop.id, options),
    );
  }
}

export const AddonModWorkshopSync = makeSingletonProxy(AddonModWorkshopSyncProvider);

/**
 * Callers may pass undefined as the strategy, and the default then applies. The handlers rely on
 * this for their first look at the site.
 */
const fromNetwork = (
  { coursemodule }: AddonModWorkshopWorkshop,
  siteId: string,
  readingStrategy = CoreSitesReadingStrategy.AS_WRITTEN,
): AddonModWorkshopReadOptions => ({ cmId: coursemodule, readingStrategy, siteId });

/**
 * A workshop without this setting also counts as taking files, since only the disabled value rules
 * them out.
 */
const takesFiles = ({ submissiontypefile }: AddonModWorkshopWorkshop): boolean =>
  submissiontypefile !== AddonModWorkshopSubmissionType.SUBMISSION_TYPE_DISABLED;

/** Whether the site's copy is the one that the change was made to. */
const isOlder = (onSite: { timemodified?: number } | undefined, { timemodified }: { timemodified: number }): boolean =>
  !!onSite && (onSite.timemodified ?? 0) < timemodified;

/** Those on each aspect, and the one on the whole work. */
const getComments = ({ inputdata }: AddonModWorkshopOfflineAssessment): unknown[] =>
  Object.entries(inputdata)
    .filter(([name]) => /^(peercomment__idx_\d+|feedbackauthor)$/.test(name))
    .map(([, value]) => value);

/** Codes of errors for what the site has, but doesn't show to the user. */
const HIDDEN = /^(nopermissions?|notingroup)$/;

/**
 * For readings that the site has refused: there is nothing that the user can see. After any other failure, nobody knows
 * what the site has. An error of the site would then count as a refusal of the user's work, so it becomes another one.
 */
const unlessHidden =
  <T>(nothing: T) =>
  (error: unknown): T => {
    // An error without a code is tested as an empty text, which the pattern doesn't match, so it
    // never passes for something hidden.
    if (isGone(error) || HIDDEN.test(getErrorCode(error) ?? '')) return nothing;
    if (!CoreUtils.isWebServiceError(error)) throw error;
    throw new CoreError(CoreTextUtils.getErrorMessageFromError(error) ?? '');
  };

/**
 * What the site has now; nothing when the user can't see it any more. A site may list what it doesn't show by itself.
 * Rejects when the site could not tell, which says nothing about the user's work.
 */
async function findOnSite<T extends { id: number }>(
  wanted: number,
  readOne: () => Promise<T>,
  readAll: () => Promise<T[]>,
): Promise<T | undefined> {
  // The promise is kept because its failure is needed twice. At first it is ignored, so that the
  // list gets a chance: if reading 7 is refused but the list holds 5 and 7, then 7 is returned. If
  // the list lacks it, the first failure is looked at again: a refusal gives undefined, a lost
  // connection rejects. A failure of the list that isn't a refusal rejects at once.
  const one = readOne();
  return (
    (await one.catch(() => undefined)) ??
    (await readAll().catch(unlessHidden<T[]>([]))).find(({ id }) => id === wanted) ??
    one.catch(unlessHidden(undefined))
  );
}

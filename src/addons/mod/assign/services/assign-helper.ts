/*
 * Turns questions about a whole submission or feedback into one question for each of its plugins
 * and joins the answers: all must agree, one is enough, sizes are added, or prepared data is
 * gathered in one object. The delegates find the code of each plugin; nothing is kept here between
 * calls. For files, it either uploads them to a draft area or stores them in a folder on the
 * device. That folder is found from the assignment, folder name, user and site, so storing,
 * reading and deleting must be given the same four values.
 */
import { Injectable } from '@angular/core';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssignSubmissionStatuses as Status } from '../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignFeedback,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginConfig,
  AddonModAssignPluginData,
  AddonModAssignPluginSubtype,
  AddonModAssignSubmission,
} from '../types';
import { AddonModAssign } from './assign';
import { AddonModAssignOffline } from './assign-offline';
import { getSavedStatus } from './assign/states';
import { getParticipants, getSubmissionsUserData } from './assign/participants';
import { AddonModAssignFeedbackDelegate } from './feedback-delegate';
import { AddonModAssignSubmissionDelegate } from './submission-delegate';

/** Works on whole submissions and feedbacks, by asking each of their plugins. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignHelperProvider {
  /**
   * Plain functions from another module, offered as fields so that callers reach them through this
   * service.
   */
  readonly getParticipants = getParticipants;
  readonly getSubmissionsUserData = getSubmissionsUserData;

  /** When the time for a timed attempt is over, in seconds. */
  calculateEndTime(assign: AddonModAssignAssign, submission?: AddonModAssignSubmission): number {
    // A start of 1000 and a limit of 600 give 1600. Without a start the sum counts from 0, so the
    // result means something only for an attempt that has begun.
    const end = (submission?.timestarted || 0) + (assign.timelimit || 0);
    // The cut-off date counts only if there is no due date; 0 stands for no date.
    const deadline = assign.duedate || assign.cutoffdate;
    // The earlier one wins: an end of 1600 with a deadline of 1300 gives 1300, so somebody who
    // begins late has less than the full time.
    return deadline ? Math.min(end, deadline) : end;
  }

  /** Whether a submission can be edited without asking the site what is in it now. */
  async canEditSubmissionOffline(
    assign: AddonModAssignAssign,
    submission?: AddonModAssignSubmission,
  ): Promise<boolean> {
    if (!submission) return false;
    // Nothing has been handed in yet in these states, so there is nothing on the site that an
    // offline edit could miss.
    if (submission.status === Status.NEW || submission.status === Status.REOPENED) return true;
    const answers = await Promise.all(
      pluginsOf(submission).map((plugin) =>
        AddonModAssignSubmissionDelegate.canPluginEditOffline(assign, submission, plugin),
      ),
    );
    // One plugin that refuses is enough for a no, as a submission is edited as a whole. Without
    // plugins the answer is yes.
    return answers.every((canEdit) => canEdit);
  }

  clearSubmissionPluginTmpData(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    inputData: AddonModAssignInputData,
  ): void {
    if (!submission) return;
    // Each plugin drops what it kept for this edit; the input is passed on so that it can tell
    // what belongs to it.
    pluginsOf(submission).forEach((plugin) =>
      AddonModAssignSubmissionDelegate.clearTmpData(assign, submission, plugin, inputData),
    );
  }

  /** Begins a new attempt with a copy of the last one. */
  async copyPreviousAttempt(assign: AddonModAssignAssign, previousSubmission: AddonModAssignSubmission): Promise<void> {
    // copying files takes a while, and the user may go to another account meanwhile
    const siteId = CoreSites.getCurrentSiteId();
    // Each plugin writes its own keys into this one object, so it must be read only after all of
    // them have finished.
    const pluginData: AddonModAssignPluginData = {};
    await Promise.all(
      pluginsOf(previousSubmission).map((plugin) =>
        AddonModAssignSubmissionDelegate.copyPluginSubmissionData(assign, plugin, pluginData, undefined, siteId),
      ),
    );
    const { plugins } = previousSubmission;
    // If no plugin had anything to copy, no request is made, and so no new attempt is saved.
    if (Object.keys(pluginData).length)
      await AddonModAssign.saveSubmissionOnline(assign.id, pluginData, siteId, {
        plugins,
        status: getSavedStatus(assign),
      });
  }

  createEmptyFeedback(): AddonModAssignFeedback {
    return { grade: undefined, gradefordisplay: '', gradeddate: 0 };
  }

  /**
   * Has the status of a new submission, so canEditSubmissionOffline allows it to be edited without
   * a connection.
   */
  createEmptySubmission(): AddonModAssignSubmission {
    return { id: 0, userid: 0, attemptnumber: 0, timecreated: 0, timemodified: 0, status: Status.NEW, groupid: 0 };
  }

  isSubmissionEmpty(assign: AddonModAssignAssign, submission?: AddonModAssignSubmission): boolean {
    // A submission that is undefined or has no plugins counts as empty, because every() is true
    // for an empty list.
    return pluginsOf(submission).every((plugin) => AddonModAssignSubmissionDelegate.isPluginEmpty(assign, plugin));
  }

  getPluginConfig(
    assign: AddonModAssignAssign,
    subtype: AddonModAssignPluginSubtype,
    type: string,
  ): AddonModAssignPluginConfig {
    const own = (assign.configs ?? []).filter((config) => config.subtype === subtype && config.plugin === type);
    // Rows become one object: a row with the name "wordlimit" and the value "200" gives {
    // wordlimit: "200" }. Values are not converted, and if a name occurs twice the last row wins.
    return Object.fromEntries(own.map(({ name, value }) => [name, value]));
  }

  getPluginsEnabled(assign: AddonModAssignAssign, subtype: AddonModAssignPluginSubtype): AddonModAssignPlugin[] {
    // Settings come as text, so "1" is parsed before it is compared; "0" or text that is no number
    // leaves the plugin out. The type also serves as the name, since the settings hold no other.
    return (assign.configs ?? [])
      .filter((config) => config.subtype === subtype && config.name === 'enabled' && parseInt(config.value, 10) === 1)
      .map(({ plugin }) => ({ type: plugin, name: plugin }));
  }

  /** In bytes. */
  async getSubmissionSizeForCopy(
    assign: AddonModAssignAssign,
    previousSubmission: AddonModAssignSubmission,
  ): Promise<number> {
    // If one plugin cannot tell its size, the whole call fails, so the caller never gets a total
    // that is too small.
    return sum(
      pluginsOf(previousSubmission).map((plugin) =>
        AddonModAssignSubmissionDelegate.getPluginSizeForCopy(assign, plugin),
      ),
    );
  }

  /** In bytes. */
  async getSubmissionSizeForEdit(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    inputData: AddonModAssignInputData,
  ): Promise<number> {
    return sum(
      pluginsOf(submission).map((plugin) =>
        AddonModAssignSubmissionDelegate.getPluginSizeForEdit(assign, submission, plugin, inputData),
      ),
    );
  }

  async hasSubmissionDataChanged(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    inputData: AddonModAssignInputData,
  ): Promise<boolean> {
    // Without a submission there are no plugins to ask, so nothing counts as changed.
    if (!submission) return false;
    // One changed plugin is enough. A plugin that fails is taken as unchanged and does not stop
    // the others.
    return some(
      pluginsOf(submission).map((plugin) =>
        AddonModAssignSubmissionDelegate.hasPluginDataChanged(assign, submission, plugin, inputData),
      ),
    );
  }

  /** Prepares an edit to be sent or, with `offline`, to be stored on the device. */
  async prepareSubmissionPluginData(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    inputData: AddonModAssignInputData,
    offline = false,
    siteId?: string,
  ): Promise<AddonModAssignPluginData> {
    const pluginData: AddonModAssignPluginData = {};
    if (submission) {
      // The plugins run side by side and fill the same object, so none may rely on the keys of
      // another. If one fails the call fails, and no half-filled data is handed on.
      await Promise.all(
        pluginsOf(submission).map((plugin) =>
          AddonModAssignSubmissionDelegate.preparePluginSubmissionData(
            assign,
            submission,
            plugin,
            inputData,
            pluginData,
            offline,
            undefined,
            siteId,
          ),
        ),
      );
    }
    // Stays an empty object if there is no submission.
    return pluginData;
  }

  async prepareFeedbackPluginData(
    assignId: number,
    userId: number,
    feedback: AddonModAssignFeedback,
    siteId?: string,
  ): Promise<AddonModAssignPluginData> {
    const pluginData: AddonModAssignPluginData = {};
    // Works like the preparation of a submission, but asks the feedback plugins, and a feedback
    // without plugins gives an empty object.
    await Promise.all(
      (feedback.plugins ?? []).map((plugin) =>
        AddonModAssignFeedbackDelegate.preparePluginFeedbackData(assignId, userId, plugin, pluginData, siteId),
      ),
    );
    return pluginData;
  }

  async hasFeedbackDataChanged(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission | undefined,
    feedback: AddonModAssignFeedback,
    userId: number,
  ): Promise<boolean> {
    // Nothing to compare, so the preparation below is spared.
    if (!submission || !feedback.plugins?.length) return false;
    // The plugins compare prepared data and not the raw form, so this has to come before they are
    // asked. Unlike in the comparison below, an error here reaches the caller.
    const inputData = await this.prepareFeedbackPluginData(assign.id, userId, feedback);
    return some(
      feedback.plugins.map((plugin) =>
        AddonModAssignFeedbackDelegate.hasPluginDataChanged(assign, submission, plugin, inputData, userId),
      ),
    );
  }

  async discardFeedbackPluginData(
    assignId: number,
    userId: number,
    feedback: AddonModAssignFeedback,
    siteId?: string,
  ): Promise<void> {
    // Throws away the drafts of all feedback plugins side by side. The call ends when all are
    // done, or fails with the first error.
    await Promise.all(
      (feedback.plugins ?? []).map((plugin) =>
        AddonModAssignFeedbackDelegate.discardPluginFeedbackData(assignId, userId, plugin, siteId),
      ),
    );
  }

  // Files. Each plugin has a folder of its own.

  async storeSubmissionFiles(
    assignId: number,
    folderName: string,
    files: CoreFileEntry[],
    userId?: number,
    siteId?: string,
  ): Promise<CoreFileUploaderStoreFilesResult> {
    // The folder depends on the user and site, so drafts of two accounts on one device do not mix.
    const folder = await AddonModAssignOffline.getSubmissionPluginFolder(assignId, folderName, userId, siteId);
    return CoreFileUploader.storeFilesToUpload(folder, files);
  }

  async getStoredSubmissionFiles(
    assignId: number,
    folderName: string,
    userId?: number,
    siteId?: string,
  ): Promise<FileEntry[]> {
    // Must be given the values used for storing, or it looks in another folder.
    return CoreFileUploader.getStoredFiles(
      await AddonModAssignOffline.getSubmissionPluginFolder(assignId, folderName, userId, siteId),
    );
  }

  async deleteStoredSubmissionFiles(
    assignId: number,
    folderName: string,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    // Removes the folder itself with everything in it, not single files.
    await CoreFile.removeDir(
      await AddonModAssignOffline.getSubmissionPluginFolder(assignId, folderName, userId, siteId),
    );
  }

  /** Uploads a file. Answers the id of the draft area that holds it. */
  uploadFile(assignId: number, file: CoreFileEntry, itemId?: number, siteId?: string): Promise<number> {
    // With itemId the file goes to that draft area, so several files can be gathered in one by
    // passing on the id from the first call.
    return CoreFileUploader.uploadOrReuploadFile(file, itemId, ADDON_MOD_ASSIGN_COMPONENT, assignId, siteId);
  }

  /** Uploads files. Answers the id of the draft area that holds them. */
  uploadFiles(assignId: number, files: CoreFileEntry[], siteId?: string): Promise<number> {
    return CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_ASSIGN_COMPONENT, assignId, siteId);
  }

  async uploadOrStoreFiles(
    assignId: number,
    folderName: string,
    files: CoreFileEntry[],
    offline = false,
    userId?: number,
    siteId?: string,
  ): Promise<number | CoreFileUploaderStoreFilesResult> {
    // The kind of answer depends on offline: a description of the stored files, or the id of a
    // draft area. Callers must tell them apart. The user only matters for storing, since an upload
    // belongs to the account of the site.
    return offline
      ? this.storeSubmissionFiles(assignId, folderName, files, userId, siteId)
      : this.uploadFiles(assignId, files, siteId);
  }
}

export const AddonModAssignHelper = makeSingletonProxy(AddonModAssignHelperProvider);

/**
 * Lets the methods above treat a missing submission like one without plugins. It can stand below
 * the class because it is not used until a method is called.
 */
const pluginsOf = (submission?: AddonModAssignSubmission): AddonModAssignPlugin[] => submission?.plugins ?? [];

/**
 * Sizes of 100 and 250 give 350, and an empty list gives 0. A size that fails makes the sum fail.
 */
const sum = async (sizes: Promise<number>[]): Promise<number> =>
  (await Promise.all(sizes)).reduce((total, size) => total + size, 0);

/** If a plugin fails to answer, it counts as unchanged. */
const some = async (answers: Promise<boolean>[]): Promise<boolean> =>
  (await Promise.all(answers.map((answer) => CoreUtils.ignoreErrors(answer, false)))).includes(true);

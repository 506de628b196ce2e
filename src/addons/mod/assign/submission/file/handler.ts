/*
 * Takes the files of a submission from the form to the site or the device, and back. The form
 * registers its list with setEditedFiles; hasDataChanged compares that with the earlier files, and
 * prepareSubmissionData uploads or stores it. An offline submission keeps a record, with the files
 * on the site and the number of local ones, while the local files are in a folder.
 * getSubmissionFilesToSync joins the two again for the form, the comparison, the sync and the view
 * of the saved work. A missing record means that the files were not changed.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreFile } from '@/core/services/file';
import { type CoreFileEntry, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline, type AddonModAssignOfflineSubmission } from '../../services/assign-offline';
import { getSubmissionPluginAttachments } from '../../services/assign/states';
import type { AddonModAssignSubmissionHandler } from '../../services/submission-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../../types';

/**
 * The files in a form, by the record of the assignment. Each form loads its own record, so forms in different tabs of the
 * app don't share these lists.
 */
const lists = new WeakMap<AddonModAssignAssign, CoreFileEntry[]>();

/** Files that people hand in. While somebody edits, the list of them is in the file session. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionFileHandlerService implements AddonModAssignSubmissionHandler {
  /** Name of the folder with the files of an offline submission. */
  static readonly FOLDER_NAME = 'submission_file';

  name = 'AddonModAssignSubmissionFileHandler';
  type = 'file';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isEnabledForEdit(): boolean {
    return true;
  }

  canEditOffline(): boolean {
    return true;
  }

  isEmpty(_assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): boolean {
    return !getSubmissionPluginAttachments(plugin).length;
  }

  async getComponent(): Promise<Type<unknown>> {
    // The component imports this handler, so a static import here would close a circle between the
    // modules.
    return (await import('../submission.module')).AddonModAssignSubmissionFileComponent;
  }

  getPluginFiles(
    _assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): CoreWSFile[] {
    return getSubmissionPluginAttachments(plugin);
  }

  clearTmpData(assign: AddonModAssignAssign): void {
    // The list is read before the session is cleared, because a record that isn't in the map has
    // its files only there.
    const files = this.getEditedFiles(assign);
    CoreFileSession.clearFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id);
    CoreFileUploader.clearTmpFiles(files);
  }

  async copySubmissionData(
    assign: AddonModAssignAssign,
    plugin: AddonModAssignPlugin,
    pluginData: AddonModAssignPluginData,
    _userId?: number,
    siteId?: string,
  ): Promise<void> {
    pluginData['files_filemanager'] = await AddonModAssignHelper.uploadFiles(
      assign.id,
      getSubmissionPluginAttachments(plugin),
      siteId,
    );
  }

  async deleteOfflineData(
    assign: AddonModAssignAssign,
    { userid }: AddonModAssignSubmission,
    _plugin: AddonModAssignPlugin,
    _offlineData: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): Promise<void> {
    const { FOLDER_NAME } = AddonModAssignSubmissionFileHandlerService;
    // The folder may not exist. If it can't be deleted, the next offline submission replaces its files.
    await CoreUtils.ignoreErrors(
      AddonModAssignHelper.deleteStoredSubmissionFiles(assign.id, FOLDER_NAME, userid, siteId),
    );
  }

  getSizeForCopy(_assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): Promise<number> {
    return CoreFileHelper.getTotalFilesSize(getSubmissionPluginAttachments(plugin));
  }

  async getSizeForEdit(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): Promise<number> {
    // After a change the whole list counts, not just the new files, since prepareSubmissionData
    // passes on the whole list, too.
    return (await this.hasDataChanged(assign, submission, plugin))
      ? CoreFileHelper.getTotalFilesSize(this.getEditedFiles(assign))
      : 0;
  }

  /**
   * The earlier files are those of the offline submission if it has a record of files, and
   * otherwise the attachments on the site.
   */
  async hasDataChanged(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): Promise<boolean> {
    const offline = await this.getOffline(assign, submission);
    const stored = offline && getStoredFilesRecord(offline);
    const files = this.getEditedFiles(assign);
    const before = stored
      ? await this.getSubmissionFilesToSync(assign, submission, offline)
      : getSubmissionPluginAttachments(plugin);
    // The record gives the number of stored files, not the folder. With two files in online and
    // offline at 1, the count is 3. If only two of them could be loaded into the form, 2 differs
    // from 3 and this is a change, although both lists look the same.
    const count = stored ? stored.offline + stored.online.length : before.length;
    return files.length !== count || CoreFileUploader.areFileListDifferent(files, before);
  }

  async prepareSubmissionData(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    _inputData: AddonModAssignInputData,
    pluginData: AddonModAssignPluginData,
    offline = false,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    // Files that are not sent stay on the site as they are. But what is stored on the device is replaced as a whole, so
    // it has to be complete.
    const isStored = !!getStoredFilesRecord(await this.getOffline(assign, submission, siteId));
    // An unchanged list without an earlier record ends here, and pluginData gets no entry for
    // files. With a record, the list goes on even if nobody changed it.
    if (!isStored && !(await this.hasDataChanged(assign, submission, plugin))) return;

    const files = this.getEditedFiles(assign);
    const error = CoreUtils.hasRepeatedFilenames(files);
    // Thrown before the upload, so pluginData stays as it was. Names must be unique because
    // findFile tells files apart by name alone.
    if (error) throw new CoreError(error);
    const { FOLDER_NAME } = AddonModAssignSubmissionFileHandlerService;
    // The result depends on the offline flag: what is stored on the device is the record that
    // getStoredFilesRecord reads later, while an upload gives the value for the site.
    pluginData['files_filemanager'] = await AddonModAssignHelper.uploadOrStoreFiles(
      assign.id,
      FOLDER_NAME,
      files,
      offline,
      userId,
      siteId,
    );
  }

  async prepareSyncData(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
  ): Promise<void> {
    // Without a record there is nothing to send for the files, and pluginData stays untouched.
    if (!getStoredFilesRecord(offlineData)) return;
    // The list has both kinds of files. Entries of the file system are local and are uploaded as
    // they are; the others are looked up by name in the plugin, and kept if it has no such file.
    const files = await this.getSubmissionFilesToSync(assign, submission, offlineData, siteId);
    // the device may not know yet where the site has put a file
    const current = files.map((file) => (CoreUtils.isFileEntry(file) ? file : (findFile(plugin, file) ?? file)));
    pluginData['files_filemanager'] = await AddonModAssignHelper.uploadFiles(assign.id, current, siteId);
  }

  /**
   * Builds the plugin as it would look with the offline files in place. The plugin that was passed
   * in is not modified.
   */
  async getSavedPlugin(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): Promise<AddonModAssignPlugin> {
    if (!getStoredFilesRecord(offlineData)) return plugin;
    const files = await this.getSubmissionFilesToSync(assign, submission, offlineData, siteId);
    const saved = files.map(async (file): Promise<CoreWSExternalFile> => {
      // A local file has no details from the site, so its size is read from the device.
      if (CoreUtils.isFileEntry(file))
        return { filename: file.name, filesize: (await CoreFile.getMetadata(file)).size, fileurl: '' };
      const known = findFile(plugin, file) ?? file;
      return { ...known, fileurl: CoreFileHelper.getFileUrl(known) };
    });
    // One new area replaces all earlier ones, so files that were removed offline don't show up in
    // the result.
    return { ...plugin, fileareas: [{ area: 'submission_files', files: await Promise.all(saved) }] };
  }

  /**
   * The order of the files plays no part: the numbers must be equal, and each file of the version
   * needs one of the same name in the plugin. If a.txt has 10 bytes in the version and 12 in the
   * plugin, the answer is false; if the version has no size for it, the name is enough.
   */
  isOnSite(plugin: AddonModAssignPlugin, version: AddonModAssignPlugin): boolean {
    const files = getSubmissionPluginAttachments(version);
    return (
      files.length === getSubmissionPluginAttachments(plugin).length &&
      files.every((file) => {
        const found = findFile(plugin, file);
        // the file may have been replaced by one with the same name, so the sizes are compared, too
        return !!found && (file.filesize === undefined || file.filesize === found.filesize);
      })
    );
  }

  /** All files of an offline submission: those that the site has already, and those that are only on the device. */
  async getSubmissionFilesToSync(
    assign: AddonModAssignAssign,
    { userid }: Pick<AddonModAssignSubmission, 'userid'>,
    offlineData?: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): Promise<CoreFileEntry[]> {
    const stored = getStoredFilesRecord(offlineData);
    // An empty list here doesn't mean that the submission has no files, so the callers look for a
    // record first and otherwise use the files of the plugin.
    if (!stored) return [];
    const folder = await AddonModAssignOffline.getSubmissionPluginFolder(
      assign.id,
      AddonModAssignSubmissionFileHandlerService.FOLDER_NAME,
      userid,
      siteId,
    );
    return CoreFileUploader.getStoredFilesFromOfflineFilesObject(stored, folder);
  }

  /** @param assign The record that the form has loaded. */
  setEditedFiles(assign: AddonModAssignAssign, files: CoreFileEntry[]): void {
    // The map keeps the array itself, not a copy, so what is added to it later is seen by
    // getEditedFiles. The session goes by the id of the assignment, so a second form for the same
    // assignment sets a new list there but leaves the entry of the first in the map.
    lists.set(assign, files);
    CoreFileSession.setFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id, files);
  }

  private getEditedFiles(assign: AddonModAssignAssign): CoreFileEntry[] {
    // The map needs the very object that was given to setEditedFiles. Another object with the same
    // id falls back to the list in the session.
    return lists.get(assign) ?? CoreFileSession.getFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id);
  }

  private getOffline(
    { id }: AddonModAssignAssign,
    { userid }: AddonModAssignSubmission,
    siteId?: string,
  ): Promise<AddonModAssignOfflineSubmission | undefined> {
    // A failed read counts as having no offline submission.
    return CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(id, userid, siteId));
  }
}

export const AddonModAssignSubmissionFileHandler = makeSingletonProxy(AddonModAssignSubmissionFileHandlerService);

/**
 * Only the name is compared, not the folder, and the first match is taken.
 */
const findFile = (plugin: AddonModAssignPlugin, { filename }: CoreWSFile): CoreWSFile | undefined =>
  getSubmissionPluginAttachments(plugin).find((file) => file.filename === filename);

/** Which files belong to an offline submission. Answers nothing when the files were not changed. */
function getStoredFilesRecord(offline?: AddonModAssignOfflineSubmission): CoreFileUploaderStoreFilesResult | undefined {
  const record = offline?.plugindata['files_filemanager'] as Partial<CoreFileUploaderStoreFilesResult> | undefined;
  // An empty record is not the same as none: no files online and 0 offline means that all were
  // removed, and this has to reach the site.
  return record && { online: record.online ?? [], offline: record.offline ?? 0 };
}

/*
 * Finds the attachments in an answer's HTML, queues the files that a question shows for download,
 * and finds or removes the files that wait on the device with an answer. Downloads come from the
 * question type's handler and from the HTML, and are gathered by URL before they go to the file
 * pool. Waiting files are looked up in the folder named with the slot, then in the older one
 * without it; deletion covers both.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import type { CoreQuestionRecord } from '../../types';
import { CoreQuestion, CoreQuestionProvider } from '../question';
import { CoreQuestionDelegate } from '../question-delegate';

/** The files that the site lists below an answer. */
export function getQuestionAttachmentsFromHtml(html: string): CoreWSExternalFile[] {
  const container = CoreDomUtils.convertToElement(html);
  // The file manager goes first, so that its own links are not taken for attachments.
  container.querySelector('div[id*=filemanager]')?.remove();
  return Array.from(container.querySelectorAll('a'))
    .filter((link) => link.getAttribute('href') && link.innerHTML)
    .map((link) => ({
      filename: CoreTextUtils.cleanTags(link.innerHTML, { singleLine: true }).trim(),
      fileurl: link.getAttribute('href')!,
    }));
}

/** Queues the files that a question needs. Waits until they are queued, not until they are here. */
export async function prefetchQuestionFiles(
  question: CoreQuestionRecord,
  component?: string,
  componentId?: string | number,
  siteId?: string,
  usageId?: number,
): Promise<void> {
  // Both are replaced together: a `componentId` that comes without a component is ignored.
  if (!component) {
    component = CoreQuestionProvider.COMPONENT;
    componentId = question.questionnumber;
  }

  const site = await CoreSites.getSite(siteId);
  await CoreQuestionDelegate.whenHandlersUpdated();
  // Keyed by URL, so that each file is queued once. The first one stays: files from the delegate
  // come before those found in the HTML, and keep their `timemodified`.
  const files = new Map<string, CoreWSFile>();
  for (const file of [
    ...CoreQuestionDelegate.getAdditionalDownloadableFiles(question, usageId),
    ...CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(question.html),
  ]) {
    const url = CoreFileHelper.getFileUrl(file);
    if (files.has(url) || (!site.canDownloadFiles() && site.isSitePluginFileUrl(url))) continue;
    // only needed to flag questions on the site itself
    if (site.isSiteThemeImageUrl(url) && url.includes('flagged')) continue;
    files.set(url, file);
  }
  await Promise.all(
    [...files].map(([url, { timemodified = 0 }]) =>
      CoreFilepool.addToQueueByUrl(site.getId(), url, component, componentId, timemodified),
    ),
  );
}

/** The folder where the files of an answer wait. */
function getStoredFilesFolder(
  question: CoreQuestionRecord,
  component: string,
  componentId: string | number,
  siteId?: string,
): string {
  return CoreQuestion.getQuestionFolder(
    question.type,
    component,
    CoreQuestion.getQuestionComponentId(question, componentId),
    siteId,
  );
}

/** The folder that older versions used, when questions with the same number shared one. */
function getOldFolder(
  { type, questionnumber }: CoreQuestionRecord,
  component: string,
  componentId: string | number,
  siteId?: string,
): string {
  // For activity 12 and number "3" the name is `12_3`; the current folder adds the slot, as in
  // `12_3_1`.
  return CoreQuestion.getQuestionFolder(type, component, `${componentId}_${questionnumber}`, siteId);
}

export async function getStoredQuestionFiles(
  question: CoreQuestionRecord,
  component: string,
  componentId: string | number,
  siteId?: string,
): Promise<FileEntry[]> {
  // The old folder is read only when the first read rejects, so an empty current folder gives an
  // empty list. If both fail, the second error reaches the caller.
  return CoreFile.getDirectoryContents(getStoredFilesFolder(question, component, componentId, siteId)).catch(() =>
    CoreFile.getDirectoryContents(getOldFolder(question, component, componentId, siteId)),
  );
}

export async function deleteStoredQuestionFiles(
  question: CoreQuestionRecord,
  component: string,
  componentId: string | number,
  siteId?: string,
): Promise<void> {
  // Each removal catches its own failure, so a missing folder neither stops the other removal nor
  // rejects the call.
  const folders = [getStoredFilesFolder, getOldFolder].map((getFolder) =>
    getFolder(question, component, componentId, siteId),
  );
  // this fails if there is no folder, as most questions have no files
  await Promise.all(folders.map((folder) => CoreFile.removeDir(folder).catch(() => undefined)));
}

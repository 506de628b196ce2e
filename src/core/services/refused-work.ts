import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry, isNotFound } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { type CoreRefusedWorkRecord, REFUSED_WORK_TABLE_NAME } from './sync/schema';

/** Below the folder of the site. Who deletes the data of a site keeps what begins with "offline". */
const FOLDER = 'offlinerefused';

export interface CoreRefusedWorkItem extends CoreRefusedWorkRecord {
  files: FileEntry[];
}

/** Keeps what people wrote offline and a site has refused: until they delete it, for there is no other copy. */
@Injectable({ providedIn: 'root' })
export class CoreRefusedWorkProvider {
  /**
   * To be called before the work is deleted where it waits.
   *
   * @param warning Names what was refused, and tells why.
   * @param texts What the user has written, as text or HTML. What is no text is left out.
   * @param folders Where the files wait that belong to it. They are copied.
   */
  async keep(warning: string, texts: readonly unknown[], siteId?: string, folders: readonly string[] = []): Promise<void> {
    const text = texts.filter((part) => typeof part === 'string').map(toPlainText).filter((part) => !!part).join('\n\n');
    const site = await CoreSites.getSite(siteId);
    const record: CoreRefusedWorkRecord = { warning, text, time: Date.now() };
    const files = (await Promise.all(folders.map(listFiles))).flat();
    const folder = folderOf(record, site.getId());
    const db = site.getDb();
    if (!text && !files.length && await db.countRecords(REFUSED_WORK_TABLE_NAME, { warning })) return; // the user has read it beside his words
    for (const file of files) { // one after the other, as two may have the same name
      await CoreFile.copyFile(file.toURL(), CorePath.concatenatePaths(folder, await CoreFile.getUniqueNameInFolder(folder, file.name)));
    }
    await db.insertRecord(REFUSED_WORK_TABLE_NAME, record);
  }

  /** The newest first. */
  async getAll(siteId?: string): Promise<CoreRefusedWorkItem[]> {
    const site = await CoreSites.getSite(siteId);
    const records = await site.getDb().getRecords<CoreRefusedWorkRecord>(REFUSED_WORK_TABLE_NAME, undefined, 'time DESC');
    return Promise.all(records.map(async (record) => ({ ...record, files: await listFiles(folderOf(record, site.getId())) })));
  }

  async delete(work: CoreRefusedWorkRecord, siteId?: string): Promise<void> {
    const { warning, text } = work;
    const site = await CoreSites.getSite(siteId);
    await site.getDb().deleteRecords(REFUSED_WORK_TABLE_NAME, { warning, text });
    await CoreFile.removeDir(folderOf(work, site.getId())).catch((error: unknown) => {
      if (!isNotFound(error)) throw error;
    });
  }

  /** Shows what a sync has to say, and lets the user copy what he had written. */
  async showWarnings(warnings: readonly string[], siteId?: string): Promise<void> {
    if (!warnings.length) return;
    const refused = (await CoreUtils.ignoreErrors(this.getAll(siteId), [])).filter(({ warning }) => warnings.includes(warning));
    const texts = refused.map(({ text }) => text).filter((text) => !!text);
    const hasFiles = refused.some(({ files }) => files.length > 0);
    const copy = {
      text: Translate.instant('core.copytoclipboard'),
      handler: () => void CoreUtils.copyToClipboard(texts.join('\n\n')),
    };
    await CoreDomUtils.showAlertWithOptions({
      message: CoreTextUtils.buildMessage([
        ...warnings, ...texts.map((text) => CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>')),
        ...hasFiles ? [Translate.instant('core.refusedfileskept')] : [],
      ]),
      buttons: [...texts.length ? [copy] : [], Translate.instant('core.ok')],
    });
  }
}

export const CoreRefusedWork = makeSingletonProxy(CoreRefusedWorkProvider);

/** A title such as "a < b" has no tags that could be taken out. */
const toPlainText = (text: string): string =>
  (CoreTextUtils.hasHTMLTags(text) ? CoreTextUtils.cleanTags(text) : CoreTextUtils.decodeHTML(text)).trim();

const folderOf = ({ warning, text }: CoreRefusedWorkRecord, siteId: string): string =>
  CorePath.concatenatePaths(CoreFile.getSiteFolder(siteId), `${FOLDER}/${Md5.hashStr(JSON.stringify([warning, text]))}`);

/** The files in a folder and below it. */
async function listFiles(folder: string): Promise<FileEntry[]> {
  const entries = await CoreFile.getDirectoryContents(folder).catch((error: unknown): FileEntry[] => {
    if (isNotFound(error)) return [];
    throw error;
  });
  return (await Promise.all(entries.map(async (entry) => (entry.isDirectory ? listFiles(entry.fullPath) : [entry])))).flat();
}

import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry, isNotFound } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { waitForFreeMoment } from '@/core/singletons/free-moment';
import { CorePath } from '@/core/singletons/path';
import { type CoreRefusedWorkRecord, REFUSED_WORK_TABLE_NAME, SYNC_TABLE_NAME } from './sync/schema';

/**
 * Name of a folder inside that of the site. It must begin with "offline", as such folders are kept when the user
 * deletes the data of a site.
 */
const FOLDER = 'offlinerefused';

export interface CoreRefusedWorkItem extends CoreRefusedWorkRecord {
  files: FileEntry[];
}

/**
 * Keeps work that was done offline and that the site has refused. There is no other copy, so it stays until the user
 * deletes it.
 */
@Injectable({ providedIn: 'root' })
export class CoreRefusedWorkProvider {
  /**
   * Stores refused work. To be called before the work is deleted from where it has waited.
   *
   * @param warning Says what was refused, and why.
   * @param texts The texts of the user, as plain text or HTML. Other values are ignored.
   * @param folders The folders with the files of the work. The files are copied.
   */
  async keep(
    warning: string,
    texts: readonly unknown[],
    siteId?: string,
    folders: readonly string[] = [],
  ): Promise<void> {
    const text = texts
      .filter((part) => typeof part === 'string')
      .map(toPlainText)
      .filter((part) => !!part)
      .join('\n\n');
    const site = await CoreSites.getSite(siteId);
    const record: CoreRefusedWorkRecord = { warning, text, time: Date.now() };
    const files = (await Promise.all(folders.map(listFiles))).flat();
    const folder = folderOf(record, site.getId());
    const db = site.getDb();
    // the same warning is stored already with the texts of the user
    if (!text && !files.length && (await db.countRecords(REFUSED_WORK_TABLE_NAME, { warning }))) return;
    await Promise.all(files.map((file) => copyInto(folder, file)));
    await db.insertRecord(REFUSED_WORK_TABLE_NAME, record);
  }

  /** The newest first. */
  async getAll(siteId?: string): Promise<CoreRefusedWorkItem[]> {
    const site = await CoreSites.getSite(siteId);
    const records = await site
      .getDb()
      .getRecords<CoreRefusedWorkRecord>(REFUSED_WORK_TABLE_NAME, undefined, 'time DESC');
    return Promise.all(
      records.map(async (record) => ({ ...record, files: await listFiles(folderOf(record, site.getId())) })),
    );
  }

  async delete(work: CoreRefusedWorkRecord, siteId?: string): Promise<void> {
    const { warning, text } = work;
    const site = await CoreSites.getSite(siteId);
    await site.getDb().deleteRecords(REFUSED_WORK_TABLE_NAME, { warning, text });
    await CoreFile.removeDir(folderOf(work, site.getId())).catch((error: unknown) => {
      if (!isNotFound(error)) throw error;
    });
  }

  /** Shows the warnings whose page was not opened, as it may be gone. After a sync with a time, they wait a day. */
  async showForgotten(): Promise<void> {
    await waitForFreeMoment();
    const db = await CoreSites.getSiteDb();
    const forgotten = await db.getRecordsSql<{ warnings: string }>(
      `DELETE FROM ${SYNC_TABLE_NAME} WHERE warnings <> '[]' AND IFNULL(time, 0) < ? RETURNING warnings`,
      [Date.now() - CoreConstants.SECONDS_DAY * 1000],
    );
    await this.showWarnings([...new Set(forgotten.flatMap(({ warnings }) => JSON.parse(warnings) as string[]))]);
  }

  /** Shows the warnings of a sync. If there are refused texts, the user can copy them. */
  async showWarnings(warnings: readonly string[], siteId?: string): Promise<void> {
    if (!warnings.length) return;
    const refused = (await CoreUtils.ignoreErrors(this.getAll(siteId), [])).filter(({ warning }) =>
      warnings.includes(warning),
    );
    const texts = refused.map(({ text }) => text).filter((text) => !!text);
    const hasFiles = refused.some(({ files }) => files.length > 0);
    const copy = {
      text: Translate.instant('core.copytoclipboard'),
      handler: () => void CoreUtils.copyToClipboard(texts.join('\n\n')),
    };
    await CoreDomUtils.showAlertWithOptions({
      message: CoreTextUtils.buildMessage([
        ...warnings,
        ...texts.map((text) => CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>')),
        ...(hasFiles ? [Translate.instant('core.refusedfileskept')] : []),
      ]),
      buttons: [...(texts.length ? [copy] : []), Translate.instant('core.ok')],
    });
  }
}

export const CoreRefusedWork = makeSingletonProxy(CoreRefusedWorkProvider);

/** Removes tags from a text. A title such as "a < b" has none, and stays unchanged. */
const toPlainText = (text: string): string =>
  (CoreTextUtils.hasHTMLTags(text) ? CoreTextUtils.cleanTags(text) : CoreTextUtils.decodeHTML(text)).trim();

const folderOf = ({ warning, text }: CoreRefusedWorkRecord, siteId: string): string =>
  CorePath.concatenatePaths(
    CoreFile.getSiteFolder(siteId),
    `${FOLDER}/${Md5.hashStr(JSON.stringify([warning, text]))}`,
  );

/**
 * Copies a file to a subfolder of its own, as other refused files may have the same name. If the same file is refused
 * once more, it takes the place of its copy.
 */
async function copyInto(folder: string, file: FileEntry): Promise<void> {
  const { modificationTime } = await CoreFile.getMetadata(file);
  const id = Md5.hashStr(`${file.fullPath}#${modificationTime.getTime()}`);
  await CoreFile.copyFile(file.toURL(), CorePath.concatenatePaths(folder, `${id}/${file.name}`));
}

/** The files in a folder and below it. */
async function listFiles(folder: string): Promise<FileEntry[]> {
  const entries = await CoreFile.getDirectoryContents(folder).catch((error: unknown): FileEntry[] => {
    if (isNotFound(error)) return [];
    throw error;
  });
  return (
    await Promise.all(entries.map(async (entry) => (entry.isDirectory ? listFiles(entry.fullPath) : [entry])))
  ).flat();
}

/*
 * Lets the user edit a glossary entry that is still stored on the device, and writes the result
 * back to that stored entry. loadData has to run before save: it blocks syncing of the glossary,
 * waits for a running sync, then fills the page's form from the entry and its files. save takes
 * the changed values from the page and replaces both the entry and its files. The block outlasts
 * save and ends only in destroy, so the page has to call that when it is left.
 */
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreForms } from '@/core/singletons/forms';
import { ADDON_MOD_GLOSSARY_COMPONENT } from '../../../constants';
import { AddonModGlossaryHelper } from '../../../services/glossary-helper';
import { AddonModGlossaryOffline } from '../../../services/glossary-offline';
import { AddonModGlossarySync } from '../../../services/glossary-sync';
import type { AddonModGlossaryRecord } from '../../../types';
import type { AddonModGlossaryEditPage } from '../edit';
import { AddonModGlossaryFormHandler } from './base';

/** For an entry that waits on the device. It stays there: the next sync sends it. */
export class AddonModGlossaryOfflineFormHandler extends AddonModGlossaryFormHandler {
  /** Tells this form from others of the same glossary. */
  private readonly operation = CoreForms.uniqueId('edit');
  /**
   * What destroy has to unblock, or undefined while nothing is blocked. The site is remembered
   * because another one may be current by then.
   */
  private blocked?: { syncId: string; siteId: string };
  private isDestroyed = false;

  /** @param timecreated Of the entry, in milliseconds. */
  constructor(
    page: AddonModGlossaryEditPage,
    private readonly timecreated: number,
  ) {
    super(page);
  }

  async loadData(glossary: AddonModGlossaryRecord): Promise<void> {
    // otherwise a sync could send the stored version of the entry while the user is changing it
    await this.blockSync(glossary.id);
    const { page, timecreated } = this;
    const entry = await AddonModGlossaryOffline.getOfflineEntry(glossary.id, timecreated);
    const { options } = entry;
    // The two finer linking options count only while usedynalink is on, the same rule by which
    // getSaveOptions writes them.
    const hasLinks = !!options['usedynalink'];
    const files: CoreFileEntry[] = [...(entry.attachments?.online ?? [])];
    // The offline part is only a number. The files themselves are found by concept and creation
    // time.
    if (entry.attachments?.offline)
      files.push(...(await AddonModGlossaryHelper.getStoredFiles(glossary.id, entry.concept, timecreated)));

    // Categories are stored as one string: '4,9' becomes [4, 9]. An empty string splits into one
    // empty part, which the filter drops, as Number would turn it into category 0.
    page.useData({
      concept: entry.concept,
      definition: entry.definition,
      timecreated,
      attachments: files,
      categories: String(options['categories'] ?? '')
        .split(',')
        .filter((id) => id)
        .map(Number),
      aliases: String(options['aliases'] ?? ''),
      usedynalink: hasLinks,
      casesensitive: hasLinks && !!options['casesensitive'],
      fullmatch: hasLinks && !!options['fullmatch'],
    });
    await this.loadCategories(glossary);
  }

  async save(glossary: AddonModGlossaryRecord): Promise<boolean> {
    const {
      courseId,
      originalData,
      data: { concept, definition, attachments },
    } = this.page;
    const { timecreated } = this;
    const { id } = glossary;
    // The stored entry is still filed under the concept it was loaded with, even if the user has
    // typed another.
    const oldConcept = originalData?.concept ?? concept;
    // checked first, as the files of a refused entry must stay where they are
    await this.checkDuplicates(glossary);

    // Written as it is when the form has no attachments, so that the entry no longer counts any.
    let stored: CoreFileUploaderStoreFilesResult = { online: [], offline: 0 };
    if (attachments.length) stored = await this.storeAttachments(glossary, timecreated);
    await AddonModGlossaryOffline.updateOfflineEntry(
      { glossaryid: id, courseid: courseId, concept: oldConcept, timecreated },
      concept,
      CoreTextUtils.formatHtmlLines(definition),
      this.getSaveOptions(glossary),
      stored,
    );
    // Comes after the update: if that fails, a separate old folder still has its files.
    await this.deleteOldFiles(id, oldConcept, concept, attachments.length > 0);
    CoreFileUploader.clearTmpFiles(attachments);
    // The entry is still on the device, not on the site.
    return false;
  }

  override destroy(): void {
    this.isDestroyed = true;
    if (this.blocked)
      CoreSync.unblockOperation(ADDON_MOD_GLOSSARY_COMPONENT, this.blocked.syncId, this.operation, this.blocked.siteId);
    // A second call then finds nothing to unblock.
    this.blocked = undefined;
  }

  private async blockSync(glossaryId: number): Promise<void> {
    // The page may be left before loading gets this far. A block set after destroy would never be
    // released.
    if (this.isDestroyed) return;
    const syncId = AddonModGlossarySync.getGlossarySyncId(glossaryId);
    const siteId = CoreSites.getCurrentSiteId();
    // Set before the wait, so that destroy can lift the block even while a sync is still running.
    this.blocked = { syncId, siteId };
    CoreSync.blockOperation(ADDON_MOD_GLOSSARY_COMPONENT, syncId, this.operation, siteId);
    await AddonModGlossarySync.waitForSync(syncId, siteId);
  }

  /**
   * Deletes the files of the old concept. Their folder is named after the concept, and the new concept may lead to the
   * same name.
   */
  private async deleteOldFiles(
    glossaryId: number,
    oldConcept: string,
    concept: string,
    hasFiles: boolean,
  ): Promise<void> {
    const [oldFolder, folder] = await Promise.all(
      [oldConcept, concept].map((name) => AddonModGlossaryOffline.getEntryFolder(glossaryId, name, this.timecreated)),
    );
    // If both concepts lead to the same folder, it now holds the files just stored and must stay.
    // Without files it goes in either case.
    if (!hasFiles || oldFolder !== folder)
      await AddonModGlossaryHelper.deleteStoredFiles(glossaryId, oldConcept, this.timecreated);
  }
}

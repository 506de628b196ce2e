import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { hasArrived } from '../../../classes/has-arrived';
import { ADDON_MOD_GLOSSARY_ENTRY_ADDED } from '../../../constants';
import { AddonModGlossary } from '../../../services/glossary';
import { AddonModGlossaryHelper } from '../../../services/glossary-helper';
import { AddonModGlossaryOffline } from '../../../services/glossary-offline';
import type { AddonModGlossaryRecord } from '../../../types';
import { AddonModGlossaryFormHandler } from './base';

/** For an entry that is nowhere yet. */
export class AddonModGlossaryNewFormHandler extends AddonModGlossaryFormHandler {
  /** When the entry was sent and no answer came, in milliseconds: it may be there when the user tries again. */
  private triedAt = 0;

  async loadData(glossary: AddonModGlossaryRecord): Promise<void> {
    await this.loadCategories(glossary);
  }

  async save(glossary: AddonModGlossaryRecord): Promise<boolean> {
    const { courseId, cmId, data: { concept, definition, attachments } } = this.page;
    const timeCreated = this.triedAt || Date.now();
    const { id } = glossary;
    const html = CoreTextUtils.formatHtmlLines(definition);
    const options = this.getSaveOptions(glossary);
    const isThere = this.triedAt > 0 && await CoreUtils.ignoreErrors(this.hasArrived(id, concept, html));
    if (isThere) return this.tellSent();
    // when the site can't be asked, the entry is kept, and the sync asks
    const draftId = attachments.length && isThere === false ? await this.tryToUpload(glossary) : undefined;

    let entryId: number | false;
    if (attachments.length && draftId === undefined) {
      await this.checkDuplicates(glossary); // before files are kept for an entry that will not be
      const stored = await this.storeAttachments(glossary, timeCreated);
      entryId = await AddonModGlossaryOffline.addOfflineEntry(id, concept, html, courseId, timeCreated, options, stored, this.siteId);
    } else {
      entryId = await AddonModGlossary.addEntry(id, concept, html, courseId, options, draftId, {
        siteId: this.siteId, timeCreated, cmId, allowOffline: !attachments.length, checkDuplicates: !glossary.allowduplicatedentries,
      }).catch((error: unknown) => {
        if (!CoreUtils.isWebServiceError(error)) this.triedAt = timeCreated;
        throw error;
      });
    }
    if (entryId) {
      void AddonModGlossaryHelper.deleteStoredFiles(id, concept, timeCreated);
      return this.tellSent();
    }
    CoreFileUploader.clearTmpFiles(attachments);
    return false;
  }

  private tellSent(): true {
    CoreFileUploader.clearTmpFiles(this.page.data.attachments);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'glossary' });
    return true;
  }

  private async hasArrived(glossaryid: number, concept: string, definition: string): Promise<boolean> {
    const { siteId, triedAt: timecreated } = this;
    const userid = (await CoreSites.getSite(siteId)).getUserId();
    const isThere = await hasArrived({ glossaryid, concept, definition, userid, timecreated }, siteId);
    if (isThere) CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId: glossaryid }, siteId);
    return isThere;
  }

  /** Answers the draft area, or nothing when the site can't be reached. */
  private async tryToUpload(glossary: AddonModGlossaryRecord): Promise<number | undefined> {
    if (!CoreNetwork.isOnline()) return undefined;
    try {
      return await this.uploadAttachments(glossary);
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      return undefined;
    }
  }
}

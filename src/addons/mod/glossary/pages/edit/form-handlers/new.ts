import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { AddonModGlossary } from '../../../services/glossary';
import { AddonModGlossaryHelper } from '../../../services/glossary-helper';
import { AddonModGlossaryOffline } from '../../../services/glossary-offline';
import type { AddonModGlossaryRecord } from '../../../types';
import { AddonModGlossaryFormHandler } from './base';

/** For an entry that is nowhere yet. */
export class AddonModGlossaryNewFormHandler extends AddonModGlossaryFormHandler {
  async loadData(glossary: AddonModGlossaryRecord): Promise<void> {
    await this.loadCategories(glossary);
  }

  async save(glossary: AddonModGlossaryRecord): Promise<boolean> {
    const { courseId, cmId, data: { concept, definition, attachments } } = this.page;
    const timeCreated = Date.now();
    const { id } = glossary;
    const html = CoreTextUtils.formatHtmlLines(definition);
    const options = this.getSaveOptions(glossary);
    const draftId = attachments.length ? await this.tryToUpload(glossary) : undefined;

    let entryId: number | false;
    if (attachments.length && draftId === undefined) {
      await this.checkDuplicates(glossary); // before files are kept for an entry that will not be
      const stored = await this.storeAttachments(glossary, timeCreated);
      entryId = await AddonModGlossaryOffline.addOfflineEntry(id, concept, html, courseId, timeCreated, options, stored);
    } else {
      entryId = await AddonModGlossary.addEntry(id, concept, html, courseId, options, draftId, {
        timeCreated, cmId, allowOffline: !attachments.length, checkDuplicates: !glossary.allowduplicatedentries,
      });
    }
    CoreFileUploader.clearTmpFiles(attachments);
    if (!entryId) return false;

    void AddonModGlossaryHelper.deleteStoredFiles(id, concept, timeCreated);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'glossary' });
    return true;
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

import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_GLOSSARY_COMPONENT } from '../../../constants';
import { AddonModGlossary } from '../../../services/glossary';
import { AddonModGlossaryHelper } from '../../../services/glossary-helper';
import type { AddonModGlossaryEntryOptions, AddonModGlossaryRecord } from '../../../types';
import type { AddonModGlossaryEditPage } from '../edit';

/** Loads and saves the form of an entry. Where the entry is, or is to be, makes the difference. */
export abstract class AddonModGlossaryFormHandler {
  /** Files take a while, and the user may go to another account. */
  protected readonly siteId = CoreSites.getCurrentSiteId();

  constructor(protected readonly page: AddonModGlossaryEditPage) {}

  abstract loadData(glossary: AddonModGlossaryRecord): Promise<void>;

  /** Answers whether the entry has reached the site. */
  abstract save(glossary: AddonModGlossaryRecord): Promise<boolean>;

  /** To be called when the page is left. */
  destroy(): void {
    // by default there is nothing to release
  }

  async loadCategories({ id }: AddonModGlossaryRecord): Promise<void> {
    try {
      this.page.categories = await AddonModGlossary.getAllCategories(id, { cmId: this.page.cmId });
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      // without a connection and without stored categories, the user can still write the entry
    }
  }

  /** Answers the id of the draft area. */
  uploadAttachments({ id }: AddonModGlossaryRecord): Promise<number> {
    return CoreFileUploader.uploadOrReuploadFiles(
      this.page.data.attachments,
      ADDON_MOD_GLOSSARY_COMPONENT,
      id,
      this.siteId,
    );
  }

  storeAttachments({ id }: AddonModGlossaryRecord, timecreated: number): Promise<CoreFileUploaderStoreFilesResult> {
    const { concept, attachments } = this.page.data;
    return AddonModGlossaryHelper.storeFiles(id, concept, timecreated, attachments, this.siteId);
  }

  /** Rejects when the concept belongs to another entry and the glossary wants each of them once. */
  async checkDuplicates({ id, allowduplicatedentries }: AddonModGlossaryRecord): Promise<void> {
    if (allowduplicatedentries) return;
    const {
      cmId,
      data: { concept, timecreated },
    } = this.page;
    if (await AddonModGlossary.isConceptUsed(id, concept, { timeCreated: timecreated, cmId })) {
      throw new CoreError(Translate.instant('addon.mod_glossary.errconceptalreadyexists'));
    }
  }

  getSaveOptions(glossary: AddonModGlossaryRecord): AddonModGlossaryEntryOptions {
    const { showAliases, categories, data } = this.page;
    const linking = { casesensitive: toFlag(data.casesensitive), fullmatch: toFlag(data.fullmatch) };
    return {
      ...(showAliases && { aliases: data.aliases }),
      ...((categories.length > 0 || data.categories.length > 0) && { categories: data.categories.join(',') }),
      ...(glossary.usedynalink && { usedynalink: toFlag(data.usedynalink), ...(data.usedynalink && linking) }),
    };
  }
}

const toFlag = (isOn: boolean): number => (isOn ? 1 : 0);

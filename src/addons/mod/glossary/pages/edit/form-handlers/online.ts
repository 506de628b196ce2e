import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreEvents } from '@/core/singletons/events';
import { AddonModGlossary } from '../../../services/glossary';
import type { AddonModGlossaryEntry, AddonModGlossaryRecord } from '../../../types';
import type { AddonModGlossaryEditPage } from '../edit';
import { AddonModGlossaryFormHandler } from './base';

/** For an entry that is on the site. It can be changed only there. */
export class AddonModGlossaryOnlineFormHandler extends AddonModGlossaryFormHandler {
  /** Whether the site may have files of the entry, also some that were sent without an answer. */
  private hasFilesOnSite = false;

  constructor(
    page: AddonModGlossaryEditPage,
    private readonly entry: AddonModGlossaryEntry,
  ) {
    super(page);
  }

  async loadData(): Promise<void> {
    const { page, entry } = this;
    const {
      concept,
      definition,
      timecreated,
      usedynalink,
      casesensitive,
      fullmatch,
      attachment,
      attachments = [],
    } = entry;
    page.useData({
      concept: CoreTextUtils.decodeHTML(concept),
      definition,
      timecreated,
      attachments: attachment ? [...attachments] : [],
      categories: [],
      aliases: '',
      usedynalink,
      casesensitive: usedynalink && casesensitive,
      fullmatch: usedynalink && fullmatch,
    });
    // the site doesn't send the aliases of an entry, so the form would replace them with nothing
    page.showAliases = false;
  }

  async save(glossary: AddonModGlossaryRecord): Promise<boolean> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
    const {
      entry,
      page: {
        originalData,
        data: { concept, definition, attachments },
      },
    } = this;
    // other people's browsers can't open the addresses that the site gives to apps
    const html = CoreTextUtils.restorePluginfileUrls(
      CoreTextUtils.formatHtmlLines(definition),
      entry.definitioninlinefiles,
    );
    this.hasFilesOnSite ||= attachments.length > 0 || !!originalData?.attachments.length;
    // an empty draft area takes the files away that the entry had
    const draftId = this.hasFilesOnSite ? await this.uploadAttachments(glossary) : undefined;

    await AddonModGlossary.updateEntry(
      glossary.id,
      entry.id,
      concept,
      html,
      this.getSaveOptions(glossary),
      draftId,
      this.siteId,
    );
    CoreFileUploader.clearTmpFiles(attachments);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'glossary' });
    return true;
  }
}

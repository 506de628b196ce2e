import { beginSending, hasSameWords, isWaitingAlready, joinSent, type Sent, withSent } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows } from '@/core/classes/waiting-row';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { findArrived } from '../../../classes/has-arrived';
import { ADDON_MOD_GLOSSARY_ENTRY_ADDED } from '../../../constants';
import { AddonModGlossary } from '../../../services/glossary';
import { AddonModGlossaryHelper } from '../../../services/glossary-helper';
import {
  AddonModGlossaryOffline,
  type AddonModGlossaryVersion,
  type AddonModGlossaryWrittenEntry,
  toVersion,
} from '../../../services/glossary-offline';
import type { AddonModGlossaryRecord } from '../../../types';
import { AddonModGlossaryFormHandler } from './base';

/** For a new entry, which is neither on the site nor on the device yet. */
export class AddonModGlossaryNewFormHandler extends AddonModGlossaryFormHandler {
  /** What was sent without an answer. The site may have it when the user tries again, perhaps with a changed text. */
  private sent?: Sent<AddonModGlossaryVersion>;

  async loadData(glossary: AddonModGlossaryRecord): Promise<void> {
    await this.loadCategories(glossary);
  }

  async save(glossary: AddonModGlossaryRecord): Promise<boolean> {
    const {
      siteId,
      page: {
        courseId,
        data: { concept, definition, attachments },
      },
    } = this;
    const { id } = glossary;
    const timeCreated = Date.now();
    const written: AddonModGlossaryWrittenEntry = {
      concept,
      definition: CoreTextUtils.formatHtmlLines(definition),
      options: this.getSaveOptions(glossary),
      ...(attachments.length && { attachments: { online: [], offline: attachments.length } }),
    };
    const others = await AddonModGlossaryOffline.getGlossaryOfflineEntries(id, siteId);
    const isOnline =
      CoreNetwork.isOnline() && !isWaitingAlready(others, (other) => hasSameWords(other.definition, definition));
    const sending = isOnline ? joinSent(this.sent, await beginSending(toVersion(written), siteId)) : this.sent;
    const makeRows = async (): Promise<CoreWaitingRow[]> => {
      const row = await AddonModGlossaryOffline.toEntryRow(
        id,
        concept,
        written.definition,
        courseId,
        timeCreated,
        written.options,
        attachments.length ? await this.storeAttachments(glossary, timeCreated) : undefined,
        siteId,
      );
      return [withSent(row, sending)];
    };
    let isSent = false;
    try {
      if (isOnline) {
        isSent = await CoreOutbox.keepWhile(siteId, makeRows, async (wait) => {
          if (await this.send(glossary, written, sending)) return true;
          try {
            await this.checkDuplicates(glossary);
          } catch (error) {
            // the other entry may be this one, if only the answer was lost
            if (this.sent && (await CoreUtils.ignoreErrors(this.hasArrived(glossary, written, this.sent)))) return true;
            throw error;
          }
          await wait();
          return false;
        });
      } else {
        // checked before the files are stored, as they would stay behind if the entry is refused
        await this.checkDuplicates(glossary);
        await storeRows(await makeRows());
      }
    } catch (error) {
      // the form still has the files
      if (attachments.length) void AddonModGlossaryHelper.deleteStoredFiles(id, concept, timeCreated);
      throw error;
    }

    CoreFileUploader.clearTmpFiles(attachments);
    if (isSent) {
      if (attachments.length) void AddonModGlossaryHelper.deleteStoredFiles(id, concept, timeCreated);
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'glossary' });
    } else {
      CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId: id, timecreated: timeCreated }, siteId);
    }
    return isSent;
  }

  /** Answers whether the site has the entry now. If not, it has to wait. */
  private async send(
    glossary: AddonModGlossaryRecord,
    written: AddonModGlossaryWrittenEntry,
    sending: Sent<AddonModGlossaryVersion> | undefined,
  ): Promise<boolean> {
    const {
      siteId,
      sent,
      page: { courseId, cmId },
    } = this;
    const { concept, definition, options, attachments } = written;
    let draftId: number | undefined;
    try {
      if (sent && (await this.hasArrived(glossary, written, sent))) return true;
      if (attachments) draftId = await this.uploadAttachments(glossary);
      await AddonModGlossary.addEntry(glossary.id, concept, definition, courseId, options, draftId, { siteId, cmId });
      return true;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      this.sent = sending;
      if (draftId === undefined) return false;
      // an entry whose files have arrived stays in the form, from where they need not be sent again
      throw error;
    }
  }

  /**
   * Whether the site has the entry that was sent before without an answer. If it has it, this changes it to the latest
   * version.
   */
  private async hasArrived(
    glossary: AddonModGlossaryRecord,
    written: AddonModGlossaryWrittenEntry,
    sent: Sent<AddonModGlossaryVersion>,
  ): Promise<boolean> {
    const { siteId } = this;
    const { id: glossaryid } = glossary;
    const { concept, definition, options } = written;
    const userid = (await CoreSites.getSite(siteId)).getUserId();
    const arrived = await findArrived({ ...written, glossaryid, userid }, sent, siteId);
    if (!arrived) return false;
    if (!arrived.isLatest) {
      const draftId = await this.uploadAttachments(glossary);
      this.sent = joinSent(sent, await beginSending(toVersion(written), siteId));
      await AddonModGlossary.updateEntry(glossaryid, arrived.id, concept, definition, options, draftId, siteId);
    }
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId: glossaryid }, siteId);
    return true;
  }
}

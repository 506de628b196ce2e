import { beginSending, joinSent, type Sent } from '@/core/classes/arrived';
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
    const { siteId } = this;
    const { concept, attachments } = this.page.data;
    const timeCreated = Date.now();
    const send = () => this.sendOrStore(glossary, timeCreated);
    // without files, the entry is kept by `addEntry`
    if (!attachments.length || !CoreNetwork.isOnline()) return send();
    try {
      return await CoreOutbox.keepWhile(siteId, (place) => this.keep(glossary, timeCreated, place), send);
    } catch (error) {
      // the form still has the files
      void AddonModGlossaryHelper.deleteStoredFiles(glossary.id, concept, timeCreated);
      throw error;
    }
  }

  /** Stores the entry with its files while it is sent. */
  private async keep(glossary: AddonModGlossaryRecord, timeCreated: number, place: string): Promise<void> {
    const {
      courseId,
      data: { concept, definition },
    } = this.page;
    const { id } = glossary;
    const html = CoreTextUtils.formatHtmlLines(definition);
    const options = this.getSaveOptions(glossary);
    const attachments = await this.storeAttachments(glossary, timeCreated);
    await AddonModGlossaryOffline.addOfflineEntry(
      id,
      concept,
      html,
      courseId,
      timeCreated,
      options,
      attachments,
      place,
    );
    const sending = await beginSending(toVersion({ concept, definition: html, options, attachments }), this.siteId);
    await AddonModGlossaryOffline.noteSent(id, timeCreated, joinSent(this.sent, sending), place);
  }

  private async sendOrStore(glossary: AddonModGlossaryRecord, timeCreated: number): Promise<boolean> {
    const {
      siteId,
      sent,
      page: {
        courseId,
        cmId,
        data: { concept, definition, attachments },
      },
    } = this;
    const { id } = glossary;
    const html = CoreTextUtils.formatHtmlLines(definition);
    const options = this.getSaveOptions(glossary);
    const written: AddonModGlossaryWrittenEntry = {
      concept,
      definition: html,
      options,
      ...(attachments.length && { attachments: { online: [], offline: attachments.length } }),
    };
    // `undefined` means that the site can't be asked: then the entry is stored, and the next sync finds out
    const isMissing = !sent || (await this.isMissing(glossary, written, sent));
    if (isMissing === false) return this.tellSent();
    const draftId = attachments.length && isMissing ? await this.tryToUpload(glossary) : undefined;

    let entryId: number | false;
    if (isMissing === undefined || (attachments.length && draftId === undefined)) {
      // checked before the files are stored, as they would stay behind if the entry is refused
      await this.checkDuplicates(glossary);
      const stored = await this.storeAttachments(glossary, timeCreated);
      entryId = await AddonModGlossaryOffline.addOfflineEntry(
        id,
        concept,
        html,
        courseId,
        timeCreated,
        options,
        stored,
        siteId,
      );
    } else {
      const sending = await beginSending(toVersion(written), siteId);
      entryId = await AddonModGlossary.addEntry(id, concept, html, courseId, options, draftId, {
        siteId,
        timeCreated,
        cmId,
        allowOffline: !attachments.length,
        checkDuplicates: !glossary.allowduplicatedentries,
      }).catch((error: unknown) => {
        if (!CoreUtils.isWebServiceError(error)) this.sent = joinSent(sent, sending);
        throw error;
      });
    }
    if (entryId) {
      void AddonModGlossaryHelper.deleteStoredFiles(id, concept, timeCreated);
      return this.tellSent();
    }
    if (this.sent) await AddonModGlossaryOffline.noteSent(id, timeCreated, this.sent, siteId);
    CoreFileUploader.clearTmpFiles(attachments);
    return false;
  }

  private tellSent(): true {
    CoreFileUploader.clearTmpFiles(this.page.data.attachments);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'glossary' });
    return true;
  }

  /**
   * Whether the site lacks the entry that was sent before without an answer. If it has it, this changes it to the
   * latest version. Answers nothing when the site can't be reached.
   */
  private async isMissing(
    glossary: AddonModGlossaryRecord,
    written: AddonModGlossaryWrittenEntry,
    sent: Sent<AddonModGlossaryVersion>,
  ): Promise<boolean | undefined> {
    const { siteId } = this;
    const { id: glossaryid } = glossary;
    const { concept, definition, options } = written;
    const userid = (await CoreSites.getSite(siteId)).getUserId();
    try {
      const arrived = await findArrived({ ...written, glossaryid, userid }, sent, siteId);
      if (!arrived) return true;
      if (!arrived.isLatest) {
        const draftId = await this.uploadAttachments(glossary);
        this.sent = joinSent(sent, await beginSending(toVersion(written), siteId));
        await AddonModGlossary.updateEntry(glossaryid, arrived.id, concept, definition, options, draftId, siteId);
      }
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      return undefined;
    }
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId: glossaryid }, siteId);
    return false;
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

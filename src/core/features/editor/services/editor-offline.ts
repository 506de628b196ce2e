import { Injectable } from '@angular/core';
import { hasSameWords } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { type CoreEditorDraft, type CoreEditorDraftKey, DRAFTS_TABLE_NAME } from './editor-offline-db';
import { CoreEditorLastWords } from './last-words';

export type { CoreEditorDraft, CoreEditorDraftKey } from './editor-offline-db';

/** Parameters that distinguish the drafts of one editor, such as the id of the post to which the user replies. */
export type CoreEditorDraftParams = Record<string, unknown>;

/** In the parameters of what waits on the device: its id is negative, or the time at which it was made in milliseconds. */
const DEVICE_ID = /:(-\d+|\d{13})[,}]/;

/** Stores texts while they are written, until they are sent or cancelled. */
@Injectable({ providedIn: 'root' })
export class CoreEditorOfflineProvider {
  private readonly logger = CoreLogger.getInstance('CoreEditorProvider');
  private lastWordsTaken?: Promise<void>;

  /** Deletes a draft. Never rejects: if that fails, the draft is offered once more. */
  async deleteDraft(
    contextLevel: string,
    contextInstanceId: number,
    elementId: string,
    extraParams: CoreEditorDraftParams,
    siteId?: string,
  ): Promise<void> {
    const key = this.fixDraftPrimaryData(contextLevel, contextInstanceId, elementId, extraParams);
    await CoreUtils.ignoreErrors(
      CoreSites.getSiteDb(siteId).then((db) => db.deleteRecords(DRAFTS_TABLE_NAME, { ...key })),
    );
  }

  fixDraftPrimaryData(
    contextLevel: string,
    contextInstanceId: number,
    elementId: string,
    extraParams: CoreEditorDraftParams,
  ): CoreEditorDraftKey {
    return {
      contextlevel: contextLevel,
      contextinstanceid: contextInstanceId,
      elementid: elementId,
      extraparams: CoreUtils.sortAndStringify(extraParams),
    };
  }

  /** Rejects when there is none. */
  async getDraft(
    contextLevel: string,
    contextInstanceId: number,
    elementId: string,
    extraParams: CoreEditorDraftParams,
    siteId?: string,
  ): Promise<CoreEditorDraft> {
    const key = this.fixDraftPrimaryData(contextLevel, contextInstanceId, elementId, extraParams);
    return (await CoreSites.getSiteDb(siteId)).getRecord<CoreEditorDraft>(DRAFTS_TABLE_NAME, { ...key });
  }

  /**
   * Finds the draft for an editor that opens, and assigns it to this editor. If there is none, creates an empty one and
   * answers nothing.
   *
   * @param pageInstance Id of the editor.
   * @param originalContent The text in the form. If the draft was made from another text, it is outdated.
   */
  async resumeDraft(
    contextLevel: string,
    contextInstanceId: number,
    elementId: string,
    extraParams: CoreEditorDraftParams,
    pageInstance: string,
    originalContent?: string,
    siteId?: string,
  ): Promise<CoreEditorDraft | undefined> {
    await this.takeLastWords();
    const key = this.fixDraftPrimaryData(contextLevel, contextInstanceId, elementId, extraParams);
    const draft =
      (await this.getDraft(contextLevel, contextInstanceId, elementId, extraParams, siteId).catch(() => undefined)) ??
      (originalContent ? await this.takeFromWaiting(key, originalContent, siteId) : undefined);
    if (!draft) {
      await this.saveDraft(
        contextLevel,
        contextInstanceId,
        elementId,
        extraParams,
        pageInstance,
        '',
        originalContent,
        siteId,
      );
      return undefined;
    }

    draft.pageinstance = pageInstance;
    draft.timemodified = Date.now();
    if (originalContent && draft.originalcontent !== originalContent) {
      draft.originalcontent = originalContent;
      draft.drafttext = '';
    }
    await CoreUtils.ignoreErrors(this.storeDraft(draft, siteId)); // if this fails, the text is shown all the same
    return draft;
  }

  /** Stores the text of an editor. Rejects when the draft now belongs to another editor. */
  async saveDraft(
    contextLevel: string,
    contextInstanceId: number,
    elementId: string,
    extraParams: CoreEditorDraftParams,
    pageInstance: string,
    draftText?: string | null,
    originalContent?: string | null,
    siteId?: string,
  ): Promise<void> {
    const existing = await this.getDraft(contextLevel, contextInstanceId, elementId, extraParams, siteId).catch(
      () => undefined,
    );
    if (existing && existing.pageinstance !== pageInstance) {
      this.logger.warn(
        `Discarding draft because of pageinstance. Context '${contextLevel}' '${contextInstanceId}', element '${elementId}'`,
      );
      throw new CoreError('Draft was discarded because it was modified in another page.');
    }

    const now = Date.now();
    await this.storeDraft(
      {
        ...this.fixDraftPrimaryData(contextLevel, contextInstanceId, elementId, extraParams),
        drafttext: (draftText ?? '').trim(),
        originalcontent: originalContent || existing?.originalcontent || null,
        pageinstance: pageInstance,
        timecreated: existing?.timecreated ?? now,
        timemodified: now,
      },
      siteId,
    );
  }

  /** Puts what was written right before the app ended to the drafts. */
  takeLastWords(): Promise<void> {
    return (this.lastWordsTaken ??= this.storeLastWords());
  }

  private async storeLastWords(): Promise<void> {
    // an account that opens forgets those that were sent
    await Promise.allSettled(CoreEditorLastWords.getAll().map((words) => CoreSites.getSiteDb(words.at(-1) as string)));
    await CoreUtils.allPromisesIgnoringErrors(
      CoreEditorLastWords.getAll().map(async (words) => {
        // if this fails, the text is open in a newer editor, or its account was deleted
        await CoreUtils.ignoreErrors(this.saveDraft(...words));
        CoreEditorLastWords.forget(words);
      }),
    );
  }

  /**
   * What waits gets another id when the site takes it, and its draft would not be found any more. It is known by the text
   * from which it was made.
   */
  private async takeFromWaiting(
    { extraparams, ...place }: CoreEditorDraftKey,
    originalcontent: string,
    siteId?: string,
  ): Promise<CoreEditorDraft | undefined> {
    const db = await CoreSites.getSiteDb(siteId);
    const drafts = await db.getRecords<CoreEditorDraft>(DRAFTS_TABLE_NAME, place).catch(() => []);
    const found = drafts.find(
      (draft) =>
        draft.drafttext && DEVICE_ID.test(draft.extraparams) && hasSameWords(draft.originalcontent, originalcontent),
    );
    if (!found) return undefined;
    await CoreUtils.ignoreErrors(db.deleteRecords(DRAFTS_TABLE_NAME, { ...place, extraparams: found.extraparams }));
    return { ...found, extraparams, originalcontent };
  }

  private async storeDraft(draft: CoreEditorDraft, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).insertRecord(DRAFTS_TABLE_NAME, { ...draft });
  }
}

export const CoreEditorOffline = makeSingletonProxy(CoreEditorOfflineProvider);

import { Injectable, type Type } from '@angular/core';
import { hasSameWords } from '@/core/classes/arrived';
import { isSameText } from '@/core/features/editor/classes/same-text';
import type { EditorDraftKey } from '@/core/features/editor/classes/editor-draft';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { getWaitingGrade } from '../../services/assign-sync/shared-grades';
import { getSubmissionPluginText, getTextFiles } from '../../services/assign/states';
import type { AddonModAssignFeedbackHandler } from '../../services/feedback-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignEditorData,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../../types';
import { AddonModAssignFeedbackFilesHandler } from '../files-handler';
import { FEEDBACK_COMMENT_FIELD as FIELD } from './constants';

/** Where the comment is kept among the drafts of editors, in case the app ends before the grade is saved. */
export const getKeptCommentKey = (cmId: number, userId: number): EditorDraftKey => [
  'module',
  cmId,
  FIELD,
  { userid: userId, action: 'keep' },
];

/** The comment that a teacher writes about the work. Until the grade is saved, the comment is a draft in memory. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackCommentsHandlerService
  extends AddonModAssignFeedbackFilesHandler
  implements AddonModAssignFeedbackHandler
{
  name = 'AddonModAssignFeedbackCommentsHandler';
  type = 'comments';

  /** Comments that are not saved yet, by site, assignment and user. */
  protected drafts: Record<string, AddonModAssignEditorData | undefined> = {};

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../feedback.module')).AddonModAssignFeedbackCommentsComponent;
  }

  getDraft(assignId: number, userId: number, siteId?: string): AddonModAssignEditorData | undefined {
    return this.drafts[this.getDraftId(assignId, userId, siteId)];
  }

  hasDraftData(assignId: number, userId: number, siteId?: string): boolean {
    return !!this.getDraft(assignId, userId, siteId);
  }

  saveDraft(
    assignId: number,
    userId: number,
    _plugin: AddonModAssignPlugin,
    data?: AddonModAssignEditorData,
    siteId?: string,
  ): void {
    if (data) this.drafts[this.getDraftId(assignId, userId, siteId)] = data;
  }

  discardDraft(assignId: number, userId: number, siteId?: string): void {
    delete this.drafts[this.getDraftId(assignId, userId, siteId)];
  }

  /** The comment that is stored with a grade on the device. */
  async getOfflineComment(
    assignId: number,
    userId: number,
    siteId?: string,
  ): Promise<AddonModAssignEditorData | undefined> {
    const offline = await CoreUtils.ignoreErrors(getWaitingGrade(assignId, userId, siteId));
    return offline?.plugindata[FIELD] as AddonModAssignEditorData | undefined;
  }

  async prepareFeedbackData(
    assignId: number,
    userId: number,
    _plugin: AddonModAssignPlugin,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
  ): Promise<void> {
    const draft = this.getDraft(assignId, userId, siteId);
    if (draft) draft.text = CoreTextUtils.formatHtmlLines(draft.text);

    // The teacher may store the grade once more without opening the comment. Then the stored comment is kept.
    const comment = draft ?? (await this.getOfflineComment(assignId, userId, siteId));
    if (comment) pluginData[FIELD] = comment;
  }

  async hasDataChanged(
    assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
    userId: number,
  ): Promise<boolean> {
    const stored = await this.getOfflineComment(assign.id, userId);
    const text = this.getTextFromInputData(plugin, inputData);
    if (stored) return !!(stored.text || text);

    return (
      text !== undefined &&
      !isSameText(text, CoreTextUtils.restorePluginfileUrls(getSubmissionPluginText(plugin), getTextFiles(plugin)))
    );
  }

  isOnSite(plugin: AddonModAssignPlugin, pluginData: AddonModAssignPluginData): boolean {
    const text = this.getTextFromInputData(plugin, pluginData);
    // without a comment in the data, the site keeps the one that it has
    return text === undefined || hasSameWords(text, getSubmissionPluginText(plugin, true));
  }

  /** Finds the comment in the data of a form, or in the data that was prepared for the site. */
  getTextFromInputData(plugin: AddonModAssignPlugin, inputData: AddonModAssignInputData): string | undefined {
    const value = inputData[FIELD] as string | AddonModAssignEditorData | undefined;
    const text = typeof value === 'object' ? value.text : value;
    return text === undefined ? undefined : CoreTextUtils.restorePluginfileUrls(text, getTextFiles(plugin));
  }

  protected getDraftId(assignId: number, userId: number, siteId = CoreSites.getCurrentSiteId()): string {
    return `${siteId}#${assignId}#${userId}`;
  }
}

export const AddonModAssignFeedbackCommentsHandler = makeSingletonProxy(AddonModAssignFeedbackCommentsHandlerService);

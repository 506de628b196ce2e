/*
 * Shows the comment on a user's work and lets a teacher change it before the grade is saved. An
 * unsaved comment lives in two places: a draft held through the feedback delegate, and a kept copy
 * among the editor's offline drafts, which can bring the draft back after a restart. Loading picks
 * the first source that has a comment and sets the sent state from it. Editing compares the new
 * text with the saved one, then either writes both copies or removes both, so they stay in step.
 */
import { Component, HostListener, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { hasSameWords } from '@/core/classes/arrived';
import { CoreEditorOffline } from '@/core/features/editor/services/editor-offline';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignFeedbackPluginBaseComponent } from '../../classes/feedback-plugin';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { getSubmissionPluginText, getTextFiles } from '../../services/assign/states';
import { AddonModAssignFeedbackDelegate } from '../../services/feedback-delegate';
import type { AddonModAssignEditorData, AddonModAssignPlugin } from '../../types';
import { AddonModAssignFeedbackCommentsHandler, getKeptCommentKey } from './handler';

/** What the teacher writes about the work. */
@Component({ selector: 'addon-mod-assign-feedback-comments', templateUrl: './comments.html', standalone: false })
export class AddonModAssignFeedbackCommentsComponent
  extends AddonModAssignFeedbackPluginBaseComponent
  implements OnInit
{
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  control?: FormControl<string | null>;
  text = '';
  /** Whether the site has this comment already. */
  isSent = true;
  loaded = false;

  async ngOnInit(): Promise<void> {
    try {
      this.text = await this.getText();
      // Built only after the text is known, so the form control starts with the loaded comment.
      if (this.edit) this.control = new FormControl(this.text);
    } finally {
      this.loaded = true;
    }
  }

  async editComment(event: Event): Promise<void> {
    event.preventDefault();
    // The host element listens for clicks too, so the event must not bubble up to the listener
    // that opens the full text.
    event.stopPropagation();
    const { assign, submission, userId } = this;
    const plugin = await this.readWritten();
    try {
      const inputData = await this.editFeedback(plugin);
      const text = AddonModAssignFeedbackCommentsHandler.getTextFromInputData(plugin, inputData) ?? '';
      // Compares with the plugin that was just read, not with the one on display. Emptying a
      // comment that waits on the device counts as a change: with "Good" stored and "" entered,
      // the result is true and the comment stays unsent.
      this.isSent = !(await AddonModAssignFeedbackDelegate.hasPluginDataChanged(
        assign,
        submission,
        plugin,
        inputData,
        userId,
      ));
      this.text = this.toShownText(text);
      const key = getKeptCommentKey(assign.cmid, userId);
      if (this.isSent) {
        await AddonModAssignFeedbackDelegate.discardPluginFeedbackData(assign.id, userId, plugin);
        await CoreEditorOffline.deleteDraft(...key);
      } else {
        // Keeps the text with its file placeholders; only the text on display gets real file
        // addresses.
        await AddonModAssignFeedbackDelegate.saveFeedbackDraft(assign.id, userId, plugin, {
          text,
          format: CoreTextFormat.FORMAT_HTML,
        });
        // The saved text goes in as the original, so that a later load can tell whether the draft
        // still builds on the current comment.
        await CoreEditorOffline.saveDraft(...key, '', text, await this.getSavedText());
      }
    } catch {
      // the teacher has closed the editor without a change
    }
  }

  /** Opens the whole text on a page of its own. */
  @HostListener('click', ['$event'])
  async viewText(event: Event): Promise<void> {
    // A click that another handler has already dealt with is left alone, as is any click while the
    // comment can be edited or is empty.
    if (this.edit || this.canEdit || !this.text || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    const {
      assign: { cmid, course },
      component,
    } = this;
    await CoreTextUtils.viewText(this.plugin.name, this.text, {
      component,
      componentId: cmid,
      filter: true,
      contextLevel: 'module',
      instanceId: cmid,
      courseId: course,
    });
  }

  private async getText(): Promise<string> {
    const { assign, userId, plugin } = this;
    let draft = await AddonModAssignFeedbackDelegate.getPluginDraftData<AddonModAssignEditorData>(
      assign.id,
      userId,
      plugin,
    );
    // Tests for a draft object, not for its text, so a draft with an empty text still wins and
    // shows an emptied comment. Whatever is found here becomes the draft, which the handler later
    // puts into the grade data.
    if (!draft) {
      draft =
        (await this.getKeptComment()) ??
        (await AddonModAssignFeedbackCommentsHandler.getOfflineComment(assign.id, userId));
      if (draft) await AddonModAssignFeedbackDelegate.saveFeedbackDraft(assign.id, userId, plugin, draft);
    }
    this.isSent = !draft;
    return draft ? this.toShownText(draft.text) : getSubmissionPluginText(plugin);
  }

  /** The comment as it was written, if the site can be asked: what filters have made of it must not be saved. */
  private async readWritten(): Promise<AddonModAssignPlugin> {
    const { assign, userId, plugin } = this;
    // With no comment there is nothing that filters could have altered, so the request is skipped.
    if (!getSubmissionPluginText(plugin)) return plugin;
    const modal = await CoreDomUtils.showModalLoading();
    const options = { userId, cmId: assign.cmid, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN };
    const status = await CoreUtils.ignoreErrors(AddonModAssign.getSubmissionStatus(assign.id, options));
    void modal.dismiss();
    // If the request failed or its answer lacks this plugin, editing goes on with the plugin
    // already loaded.
    return status?.feedback?.plugins?.find(({ type }) => type === plugin.type) ?? plugin;
  }

  /** What was written before the app ended, unless the site has got another comment since. */
  private async getKeptComment(): Promise<AddonModAssignEditorData | undefined> {
    const key = getKeptCommentKey(this.assign.cmid, this.userId);
    const kept = await CoreUtils.ignoreErrors(CoreEditorOffline.getDraft(...key));
    // Example: "Very good" was kept over the saved "Good". It is restored while the saved comment
    // still reads "Good", and ignored once that has become "Fair".
    return kept && hasSameWords(kept.originalcontent, await this.getSavedText())
      ? { text: kept.drafttext, format: CoreTextFormat.FORMAT_HTML }
      : undefined;
  }

  /** The comment that was saved last. It may wait on the device, and is on the site once it was sent. */
  private async getSavedText(): Promise<string> {
    const { assign, userId, plugin } = this;
    const waiting = await AddonModAssignFeedbackCommentsHandler.getOfflineComment(assign.id, userId);
    // An empty comment waiting on the device counts as the saved one; only a missing one falls
    // back to the plugin's text.
    return waiting?.text ?? getSubmissionPluginText(plugin);
  }

  private toShownText(text: string): string {
    return CoreTextUtils.replacePluginfileUrls(text, getTextFiles(this.plugin));
  }
}

/*
 * Takes the text of a submission from the editor to the site or the device. getTextToSubmit brings
 * the text into the form that the site stores, hasDataChanged compares it with the earlier one,
 * and prepareSubmissionData checks the word limit before setText fills the plugin data. Offline
 * work passes setText twice: first without its pictures, when it is stored, and again from
 * prepareSyncData, which uploads them. Comparisons go through normalise, so that mere differences
 * in notation don't count.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline, type AddonModAssignOfflineSubmission } from '../../services/assign-offline';
import { getSubmissionPluginAttachments, getSubmissionPluginText, getTextFiles } from '../../services/assign/states';
import type { AddonModAssignSubmissionHandler } from '../../services/submission-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignEditorData,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../../types';

/** Text that people write in the editor. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionOnlineTextHandlerService implements AddonModAssignSubmissionHandler {
  name = 'AddonModAssignSubmissionOnlineTextHandler';
  type = 'onlinetext';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isEnabledForEdit(): boolean {
    return true;
  }

  /** The stored answer of the site may hold a text that was filtered for display, which must not be edited. */
  canEditOffline(): boolean {
    return false;
  }

  isEmpty(_assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): boolean {
    return !getSubmissionPluginText(plugin, true).trim();
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../submission.module')).AddonModAssignSubmissionOnlineTextComponent;
  }

  getPluginFiles(
    _assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): CoreWSFile[] {
    return getSubmissionPluginAttachments(plugin);
  }

  async getSizeForCopy(_assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): Promise<number> {
    // The pictures count as well, because copying the text uploads them again.
    return (
      getSubmissionPluginText(plugin, true).length +
      (await CoreFileHelper.getTotalFilesSize(getSubmissionPluginAttachments(plugin)))
    );
  }

  getSizeForEdit(
    _assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): number {
    return getSubmissionPluginText(plugin, true).length;
  }

  /** The text of the editor as the site stores it. */
  getTextToSubmit(plugin: AddonModAssignPlugin, inputData: AddonModAssignInputData): string {
    // A missing field counts as an empty text. The address of a picture in the text becomes the
    // placeholder followed by the file name again, which is what the stored text has.
    return CoreTextUtils.restorePluginfileUrls(String(inputData['onlinetext_editor_text'] ?? ''), getTextFiles(plugin));
  }

  async hasDataChanged(
    assign: AddonModAssignAssign,
    { userid }: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
  ): Promise<boolean> {
    const offline = await CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(assign.id, userid));
    // A text on the device comes before that of the site. One that was emptied offline still
    // counts, as only a missing value falls through to the next.
    const before = getStoredText(offline)?.text ?? plugin.editorfields?.[0]?.text ?? '';
    return normalise(before) !== normalise(this.getTextToSubmit(plugin, inputData));
  }

  async prepareSubmissionData(
    assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
    pluginData: AddonModAssignPluginData,
    offline = false,
    _userId?: number,
    siteId?: string,
  ): Promise<void> {
    const text = this.getTextToSubmit(plugin, inputData);
    // This has to come before setText: a text that is too long throws while pluginData is still
    // untouched.
    checkWordLimit(text, AddonModAssignHelper.getPluginConfig(assign, 'assignsubmission', plugin.type));
    // Offline, the pictures are not uploaded and the item id stays 0.
    await setText(assign, plugin, pluginData, CoreTextUtils.formatHtmlLines(text), !offline, siteId);
  }

  async prepareSyncData(
    assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
  ): Promise<void> {
    const stored = getStoredText(offlineData);
    // The stored text was already converted, formatted and checked when it was saved, so it is
    // passed on unchanged and only the upload of the pictures is added.
    if (stored) await setText(assign, plugin, pluginData, stored.text, true, siteId);
  }

  getSavedPlugin(
    _assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
  ): AddonModAssignPlugin {
    const stored = getStoredText(offlineData);
    if (!stored) return plugin;
    // The first three values are defaults for a plugin without a text field. If there is one, it
    // is spread last and wins; spreading undefined adds nothing.
    const field = { name: this.type, description: '', format: CoreTextFormat.FORMAT_HTML, ...plugin.editorfields?.[0] };
    return { ...plugin, editorfields: [{ ...field, text: stored.text }] };
  }

  isOnSite(plugin: AddonModAssignPlugin, version: AddonModAssignPlugin): boolean {
    return normalise(getSubmissionPluginText(plugin, true)) === normalise(getSubmissionPluginText(version, true));
  }

  async copySubmissionData(
    assign: AddonModAssignAssign,
    plugin: AddonModAssignPlugin,
    pluginData: AddonModAssignPluginData,
    _userId?: number,
    siteId?: string,
  ): Promise<void> {
    await setText(assign, plugin, pluginData, getSubmissionPluginText(plugin, true), true, siteId);
  }
}

export const AddonModAssignSubmissionOnlineTextHandler = makeSingletonProxy(
  AddonModAssignSubmissionOnlineTextHandlerService,
);

/**
 * Undefined means that the offline submission has no text of its own, and callers then keep to
 * that of the site.
 */
const getStoredText = (offline?: AddonModAssignOfflineSubmission): AddonModAssignEditorData | undefined =>
  offline?.plugindata['onlinetext_editor'] as AddonModAssignEditorData | undefined;

/** Removes the differences between texts that the site and the editor write in different ways. */
function normalise(html: string): string {
  // Markup without content, such as a paragraph with just a line break, equals an empty text.
  if (CoreTextUtils.htmlIsBlank(html)) return '';
  // The lookahead wants a space or a closing bracket after the letter, so b and i are renamed with
  // or without attributes, but br and img are left alone. The group keeps the slash, which turns
  // the closing tags into the new names, too.
  const text = html
    .replace(/\r\n?/g, '\n')
    .replace(/<(\/?)b(?=[\s>])/gi, '<$1strong')
    .replace(/<(\/?)i(?=[\s>])/gi, '<$1em');
  // Parsing and writing the markup again gives both texts the same notation, for example for the
  // quotes around attributes.
  return CoreDomUtils.convertToElement(text).innerHTML.trim();
}

/** @param withFiles Whether to upload the pictures in the text again. Without that, the site would delete them. */
async function setText(
  { id }: AddonModAssignAssign,
  plugin: AddonModAssignPlugin,
  pluginData: AddonModAssignPluginData,
  text: string,
  withFiles: boolean,
  siteId?: string,
): Promise<void> {
  const files = withFiles ? getSubmissionPluginAttachments(plugin) : [];
  // Without files there is no upload, and the item id is 0.
  const itemid = files.length ? await AddonModAssignHelper.uploadFiles(id, files, siteId) : 0;
  const data: AddonModAssignEditorData = { text, format: CoreTextFormat.FORMAT_HTML, itemid };
  // Set only after the upload, so if that fails, the data keeps its earlier state.
  pluginData['onlinetext_editor'] = data;
}

function checkWordLimit(
  text: string,
  { wordlimitenabled = '0', wordlimit = '' }: Record<string, string | undefined>,
): void {
  const count = CoreTextUtils.countWords(text);
  const limit = parseInt(wordlimit, 10);
  // An empty limit parses to NaN, and no number is greater than NaN, so the negated comparison
  // lets the text pass. Turning it into "count <= limit" would refuse every text in that case.
  // With a limit of 20, a count of 20 returns here and 21 throws.
  if (!parseInt(wordlimitenabled, 10) || !(count > limit)) return;
  throw new CoreError(
    Translate.instant('addon.mod_assign_submission_onlinetext.wordlimitexceeded', { $a: { count, limit } }),
  );
}

import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreEditorOffline, type CoreEditorDraftParams } from '@/core/features/editor/services/editor-offline';
import { CoreUtils } from '@/core/services/utils';

/**
 * Keeps the draft of a user when somebody else has changed the page since, for instance while the user had no
 * connection: the editor would drop a draft of an older text. Answers whether there is such a draft.
 *
 * @param elementId Id of the editor.
 * @param content What the page has now.
 * @param isPlain Whether its text is in another markup than HTML.
 */
export async function keepOlderDraft(
  cmId: number,
  elementId: string,
  params: CoreEditorDraftParams,
  content: string,
  isPlain: boolean,
): Promise<boolean> {
  const key = ['module', cmId, elementId, params] as const;
  const draft = await CoreUtils.ignoreErrors(CoreEditorOffline.getDraft(...key));
  if (!draft?.drafttext || (draft.originalcontent ?? '') === content) return false; // an empty text is stored as null
  const { drafttext, originalcontent, pageinstance } = draft;
  if ([originalcontent, content].some((text) => isSameText(text, drafttext, isPlain))) return false;
  return CoreUtils.promiseWorks(CoreEditorOffline.saveDraft(...key, pageinstance, drafttext, content));
}

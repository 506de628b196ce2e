import { RECONNECT_PATH } from '@/core/features/login/constants';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Router, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreEditorOffline, type CoreEditorDraftParams } from '../services/editor-offline';
import { CoreEditorLastWords } from '../services/last-words';
import { isBlank } from './editable-html';

const DRAFT_AUTOSAVE_FREQUENCY = 30000;
/** How long nobody has typed when the text is stored between two such times, in milliseconds. */
const DRAFT_SAVE_PAUSE = 2000;
const RESTORE_MESSAGE_CLEAR_TIME = 6000;
/** Longer, as who misses it sends his text without the files. */
const FILES_MESSAGE_CLEAR_TIME = 20000;
const SAVE_MESSAGE_CLEAR_TIME = 2000;

/** The HTML that web views create when there is no text. */
const EMPTY_TEXTS = ['<p></p>', '<p><br></p>', '<br>', '<p>&nbsp;</p>', '<p><br>&nbsp;</p>'];

type Text = string | null | undefined;

/** The values that identify a draft. */
export type EditorDraftKey = [
  contextLevel: string,
  contextInstanceId: number,
  elementId: string,
  extraParams: CoreEditorDraftParams,
];

/** The editor or field to which a draft belongs. */
export interface DraftedEditor {
  control: { readonly value?: Text };
  element: HTMLElement;
  /** Shows a text, and sets it in the form. */
  restore(text: string): void;
  /** @param time In milliseconds. */
  showMessage(key: string, time: number): void;
}

/**
 * Stores the text of an editor until its form is sent or cancelled. If the user leaves the page and comes back, the
 * text is restored.
 */
export class EditorDraft {
  private readonly pageInstance = `app_${Date.now()}`;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly listeners: { off(): void }[] = [];
  private writing: Promise<unknown> = Promise.resolve();
  private wasRestored = false;
  /** Whether the form was sent or cancelled, and nothing was written since. */
  private isOver = false;
  private isOff = false;
  /** Whether a text was stored that the user has not been told of. */
  private isUntold = false;
  /** Where it is noted that the form may have had files, which don't come back with the text. */
  private readonly filesKey: EditorDraftKey;
  private pauseTimer?: ReturnType<typeof setTimeout>;

  /**
   * @param original The text that the page has set in the form.
   * @param saved The text that need not be stored: it is stored already, or comes from the page.
   */
  constructor(
    private readonly editor: DraftedEditor,
    private readonly key: EditorDraftKey,
    private original: Text,
    private saved: Text,
  ) {
    const [contextLevel, contextInstanceId, elementId, extraParams] = key;
    this.filesKey = [contextLevel, contextInstanceId, elementId, { ...extraParams, files: true }];
  }

  async start(): Promise<void> {
    // if this fails, the editor works without a draft
    await CoreUtils.ignoreErrors(this.restore());
    if (this.isOff) return;

    const timer = Zone.runOutsideAngular(() => setInterval(() => void this.autoSave(), DRAFT_AUTOSAVE_FREQUENCY));
    // the system may end an app that is in the background
    const pauses = CorePlatform.pause.subscribe(() => void this.saveAtLast());
    const onInput = (): void => {
      clearTimeout(this.pauseTimer);
      this.pauseTimer = setTimeout(() => void this.autoSave(false), DRAFT_SAVE_PAUSE);
    };
    const { element } = this.editor;
    const onClick = ({ target }: Event): void => {
      // The click may be on the button that sends the form. The app may be ended before the text has arrived, so it is
      // stored first.
      if (!element.contains(target as Node)) void this.autoSave(false);
      // noted before there is a file, as phones often end the app while the camera is open
      const attachments = (target as Element).closest('core-attachments');
      if (attachments && element.closest('form')?.contains(attachments)) void this.noteFiles();
    };
    Zone.runOutsideAngular(() => {
      document.addEventListener('click', onClick, true);
      element.addEventListener('input', onInput);
    });
    this.listeners.push(
      { off: () => clearInterval(timer) },
      { off: () => clearTimeout(this.pauseTimer) },
      { off: () => pauses.unsubscribe() },
      { off: () => document.removeEventListener('click', onClick, true) },
      { off: () => element.removeEventListener('input', onInput) },
      CoreEvents.on(
        CoreEvents.FORM_ACTION,
        ({ form, action }) => {
          if (action === 'cancel' && isSessionOver()) return;
          if (form && form === this.editor.element.closest('form')) void this.end();
        },
        this.siteId,
      ),
    );
  }

  off(): void {
    const {
      control: { value: text },
    } = this.editor;
    if (!this.isOff && !isSame(text, this.saved) && isSessionOver()) void this.save(text);
    this.isOff = true;
    this.listeners.splice(0).forEach((listener) => listener.off());
  }

  /** To be called when the page sets another text in the form. Answers whether the text of the user is kept instead. */
  wins(text: Text): boolean {
    if (this.wasRestored && (text || '') === (this.original || '')) return true;

    this.original = this.saved = text;
    // a page may empty the form after it was sent, which must not create a new draft
    if (!this.isOver || !isBlank(text)) void this.save(text);
    return false;
  }

  private async restore(): Promise<void> {
    const { editor, key, pageInstance, original, siteId } = this;
    const draft = await this.inTurn(() =>
      CoreEditorOffline.resumeDraft(...key, pageInstance, original ?? undefined, siteId),
    );
    const text = draft?.drafttext;
    // the files have arrived with their text, though the app had ended by then
    if (!text || EMPTY_TEXTS.includes(text) || isSame(text, editor.control.value)) return this.forgetFiles();

    editor.restore(text);
    this.saved = editor.control.value;
    this.wasRestored = true;
    this.original = draft.originalcontent;
    if (isSame(text, draft.originalcontent)) return;
    if (await CoreUtils.promiseWorks(CoreEditorOffline.getDraft(...this.filesKey, siteId)))
      editor.showMessage('core.editor.textrecoveredwithoutfiles', FILES_MESSAGE_CLEAR_TIME);
    else editor.showMessage('core.editor.textrecovered', RESTORE_MESSAGE_CLEAR_TIME);
  }

  /** @param isTold Whether the user sees that his text is stored. */
  private async autoSave(isTold = true): Promise<void> {
    const text = this.editor.control.value;
    if (!isSame(text, this.saved)) {
      this.isOver = false;
      // the form may have been sent while the text was being stored
      if (!(await this.save(text)) || this.isOver) return;
      this.saved = text;
      this.isUntold = true;
    }
    if (!isTold || !this.isUntold) return;
    this.isUntold = false;
    Zone.run(() => this.editor.showMessage('core.editor.autosavesucceeded', SAVE_MESSAGE_CLEAR_TIME));
  }

  /** Saves the text when there may be no time left, as before a reload. */
  private async saveAtLast(): Promise<void> {
    const { editor, key, pageInstance, original, siteId } = this;
    const text = editor.control.value;
    if (isSame(text, this.saved)) return;
    const words: CoreEditorLastWords = [...key, pageInstance, text, original, siteId];
    CoreEditorLastWords.keep(words);
    await this.autoSave(false);
    CoreEditorLastWords.forget(words);
  }

  private async end(): Promise<void> {
    this.saved = this.editor.control.value;
    this.isOver = true;
    this.isUntold = false;
    this.wasRestored = false;
    await this.inTurn(() => CoreEditorOffline.deleteDraft(...this.key, this.siteId));
    await this.forgetFiles();
  }

  private forgetFiles(): Promise<void> {
    return this.inTurn(() => CoreEditorOffline.deleteDraft(...this.filesKey, this.siteId));
  }

  private async noteFiles(): Promise<void> {
    const note = (): Promise<void> => CoreEditorOffline.saveDraft(...this.filesKey, '', '', '', this.siteId);
    await CoreUtils.ignoreErrors(this.inTurn(note)); // if this fails, the text comes back with the shorter message
  }

  /** Stores a text. Answers false if that fails. That is also the case when the same text is open in a newer editor. */
  private save(text: Text): Promise<boolean> {
    const { key, pageInstance, original, siteId } = this;
    return this.inTurn(() =>
      CoreUtils.promiseWorks(CoreEditorOffline.saveDraft(...key, pageInstance, text, original, siteId)),
    );
  }

  /**
   * Runs the operations one after the other. Otherwise, a text that is still being stored would come back after its
   * deletion.
   */
  private inTurn<T>(write: () => Promise<T>): Promise<T> {
    const turn = this.writing.then(write, write);
    this.writing = turn;
    return turn;
  }
}

/**
 * Whether the user has to log in again. Then leaving the page doesn't cancel the form, as the user comes back to it
 * after the login.
 */
function isSessionOver(): boolean {
  return [Router.url, String(Router.currentNavigation()?.extractedUrl)].some((url) => url.startsWith(RECONNECT_PATH));
}

/** Drafts are stored without spaces at their ends. An undefined text counts as an empty one. */
function isSame(text: Text, other: Text): boolean {
  return (text ?? '').trim() === (other ?? '').trim();
}

import type { FormControl } from '@angular/forms';
import { RECONNECT_PATH } from '@/core/features/login/constants';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Router, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreEditorOffline, type CoreEditorDraftParams } from '../services/editor-offline';
import { isBlank } from './editable-html';

const DRAFT_AUTOSAVE_FREQUENCY = 30000;
const RESTORE_MESSAGE_CLEAR_TIME = 6000;
const SAVE_MESSAGE_CLEAR_TIME = 2000;

/** What the web view makes of a text without content. */
const EMPTY_TEXTS = ['<p></p>', '<p><br></p>', '<br>', '<p>&nbsp;</p>', '<p><br>&nbsp;</p>'];

type Text = string | null | undefined;

/** What tells a draft from all others. */
export type EditorDraftKey = [contextLevel: string, contextInstanceId: number, elementId: string, extraParams: CoreEditorDraftParams];

/** The editor that a draft belongs to. */
export interface DraftedEditor {
  control: FormControl<Text>;
  element: HTMLElement;
  /** Shows a text, and gives it to the control. */
  restore(text: string): void;
  /** @param time In milliseconds. */
  showMessage(key: string, time: number): void;
}

/** Keeps what is written in an editor until its form is sent or given up, and offers it when the user comes back. */
export class EditorDraft {
  private readonly pageInstance = `app_${Date.now()}`;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly listeners: { off(): void }[] = [];
  private writing: Promise<unknown> = Promise.resolve();
  private wasRestored = false;
  /** Whether the form was sent or given up, and nothing was written since. */
  private isOver = false;
  private isOff = false;

  /**
   * @param original What the page has put into the form.
   * @param saved What needs no saving: it was saved, or came from the page.
   */
  constructor(private readonly editor: DraftedEditor, private readonly key: EditorDraftKey, private original: Text, private saved: Text) {}

  async start(): Promise<void> {
    await CoreUtils.ignoreErrors(this.restore()); // the editor works without drafts
    if (this.isOff) return;

    const timer = Zone.runOutsideAngular(() => setInterval(() => void this.autoSave(), DRAFT_AUTOSAVE_FREQUENCY));
    const pauses = CorePlatform.pause.subscribe(() => void this.autoSave()); // many a device ends what is not on the screen
    const onClick = ({ target }: Event): void => {
      // it may be the button that sends the form, and the app may be ended before that has worked
      if (!this.editor.element.contains(target as Node)) void this.autoSave(false);
    };
    Zone.runOutsideAngular(() => document.addEventListener('click', onClick, true));
    const clicks = { off: () => document.removeEventListener('click', onClick, true) };
    this.listeners.push({ off: () => clearInterval(timer) }, { off: () => pauses.unsubscribe() }, clicks, CoreEvents.on(CoreEvents.FORM_ACTION, ({ form, action }) => {
      if (action === 'cancel' && isSessionOver()) return;
      if (form && form === this.editor.element.closest('form')) void this.end();
    }, this.siteId));
  }

  off(): void {
    const { control: { value: text } } = this.editor;
    if (!this.isOff && !isSame(text, this.saved) && isSessionOver()) void this.save(text);
    this.isOff = true;
    this.listeners.splice(0).forEach((listener) => listener.off());
  }

  /** The page has put another text into the form. Answers whether what the user has written counts more. */
  wins(text: Text): boolean {
    if (this.wasRestored && (text || '') === (this.original || '')) return true;

    this.original = this.saved = text;
    if (!this.isOver || !isBlank(text)) void this.save(text); // a form that was sent may be emptied: that is no new draft
    return false;
  }

  private async restore(): Promise<void> {
    const { editor, key, pageInstance, original, siteId } = this;
    const draft = await this.inTurn(() => CoreEditorOffline.resumeDraft(...key, pageInstance, original ?? undefined, siteId));
    const text = draft?.drafttext;
    if (!text || EMPTY_TEXTS.includes(text) || isSame(text, editor.control.value)) return;

    editor.restore(text);
    this.saved = editor.control.value;
    this.wasRestored = true;
    this.original = draft.originalcontent;
    if (!isSame(text, draft.originalcontent)) editor.showMessage('core.editor.textrecovered', RESTORE_MESSAGE_CLEAR_TIME);
  }

  private async autoSave(isTold = true): Promise<void> {
    const text = this.editor.control.value;
    if (isSame(text, this.saved)) return;
    this.isOver = false;
    if (!await this.save(text) || this.isOver) return; // the form may have been sent meanwhile
    this.saved = text;
    if (isTold) Zone.run(() => this.editor.showMessage('core.editor.autosavesucceeded', SAVE_MESSAGE_CLEAR_TIME));
  }

  private async end(): Promise<void> {
    this.saved = this.editor.control.value;
    this.isOver = true;
    this.wasRestored = false;
    await this.inTurn(() => CoreEditorOffline.deleteDraft(...this.key, this.siteId));
  }

  /** Answers whether it worked. It doesn't when the same text is open in a newer editor. */
  private save(text: Text): Promise<boolean> {
    const { key, pageInstance, original, siteId } = this;
    return this.inTurn(() => CoreUtils.promiseWorks(CoreEditorOffline.saveDraft(...key, pageInstance, text, original, siteId)));
  }

  /** One after the other: a text that is still being saved would survive its deletion. */
  private inTurn<T>(write: () => Promise<T>): Promise<T> {
    const turn = this.writing.then(write, write);
    this.writing = turn;
    return turn;
  }
}

/** Whoever has to log in again comes back to the page afterwards, and has given up nothing. */
function isSessionOver(): boolean {
  return [Router.url, String(Router.currentNavigation()?.extractedUrl)].some((url) => url.startsWith(RECONNECT_PATH));
}

/** Drafts are stored without blanks around them; no text is an empty one. */
function isSame(text: Text, other: Text): boolean {
  return (text ?? '').trim() === (other ?? '').trim();
}

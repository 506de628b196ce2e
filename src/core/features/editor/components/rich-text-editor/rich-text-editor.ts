import {
  type AfterViewInit,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  Output,
  ViewChild,
} from '@angular/core';
import type { FormControl } from '@angular/forms';
import { CoreLoadingComponent } from '@/core/components/loading/loading';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { AddedStyles } from '../../classes/added-styles';
import { fill, isBlank, isEmpty, serialise } from '../../classes/editable-html';
import { EditorDraft, type EditorDraftKey } from '../../classes/editor-draft';
import { EditorLabel } from '../../classes/editor-label';
import { type EditorCommand, formatsAt } from '../../classes/formats';
import { getFreeHeight } from '../../classes/free-height';
import { keepSelection } from '../../classes/keep-selection';
import { LocalPictures } from '../../classes/local-pictures';
import { cleanPasted } from '../../classes/pasted-html';
import { findShortcut } from '../../classes/shortcuts';
import { findTitle } from '../../classes/title-field';

const RESIZE_DELAY = 50;
/** How long the message is shown that something could not be pasted, in milliseconds. */
const PASTE_MESSAGE_TIME = 6000;

/** If less than this height (in pixels) is free, the editor takes the height of its content. */
const MIN_HEIGHT = 200;

/** A field for formatted text with a toolbar. The user can also edit the HTML itself. */
@Component({
  selector: 'core-rich-text-editor',
  templateUrl: './rich-text-editor.html',
  styleUrl: './rich-text-editor.scss',
  host: { '(focusin)': 'showToolbar()', '(focusout)': 'focusLeaves()' },
  standalone: false,
})
export class CoreEditorRichTextEditorComponent implements AfterViewInit, OnDestroy {
  /** The form control with the HTML; its value is null when there is no text. */
  @Input() control?: FormControl<string | null | undefined>;
  /** For texts that are no HTML, such as Markdown: they are edited as they were written. */
  @Input() isPlain = false;
  @Input() placeholder = '';
  @Input() name = 'core-rich-text-editor';
  /** The component to which downloaded pictures of the text belong. */
  @Input() component?: string;
  @Input() componentId?: number | string;
  /** Whether drafts are stored; true by default. */
  @Input() autoSave?: boolean | number | string;
  // These identify the draft. Without them, no draft is stored.
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() elementId?: string;
  @Input() draftExtraParams?: Record<string, unknown>;

  /** The HTML after each change. */
  @Output() readonly contentChanged = new EventEmitter<string | null | undefined>();

  /** Whether the formatted text is shown, and not its HTML. */
  rteEnabled = false;
  /** Whether the text has loaded, so that it can be edited. */
  isReady = false;
  isEmpty = true;
  /** Whether a part of this text is being dragged. */
  isMoving = false;
  isPhone = CoreScreen.isMobile;
  toolbarHidden = this.isPhone;
  /** The formats at the position of the caret, by the names of their elements. */
  toolbarStyles: ReadonlySet<string> = new Set();
  /** Key of the message that is shown below the text. */
  infoMessage?: string;
  readonly label = new EditorLabel();
  readonly areaId = CoreForms.uniqueId('core-rte');

  @ViewChild('area') private area!: ElementRef<HTMLElement>;
  @ViewChild('source') private source!: ElementRef<HTMLTextAreaElement>;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly pictures = new LocalPictures();
  private readonly addedStyles = new AddedStyles();
  private readonly listeners: { off(): void }[] = [];
  private draft?: EditorDraft;
  private messageTimer?: ReturnType<typeof setTimeout>;
  /** The last position of the caret. */
  private lastRange?: Range;
  /** The text that the page has set while the draft was being read. */
  private textMeanwhile?: string | null;
  private isDestroyed = false;

  async ngAfterViewInit(): Promise<void> {
    // set at once, as the form may be sent before the editor is shown
    this.source.nativeElement.value = this.control?.value ?? '';
    this.rteEnabled = !this.isPlain && (await CoreDomUtils.isRichTextEditorEnabled());
    await this.waitToBeShown();
    if (this.isDestroyed) return;

    const original = this.control?.value;
    this.setContent(original);
    // gives the page the text as the editor writes it, so that it can be compared with later changes
    this.onChange();
    document.execCommand('DefaultParagraphSeparator', false, 'p');
    if (this.elementId) this.element.id = `id_${this.elementId}`;
    this.label.find(this.element);
    this.listen();

    await this.startDraft(original);
    this.isReady = true;
    if (this.textMeanwhile !== undefined) this.contentSetByPage(this.textMeanwhile);
    await this.maximizeEditorSize();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    clearTimeout(this.messageTimer);
    this.listeners.forEach((listener) => listener.off());
    this.draft?.off();
    this.label.off();
  }

  onChange(): void {
    const text = this.getContent();
    this.isEmpty = text === null;
    if (this.rteEnabled) this.source.nativeElement.value = text ?? ''; // forms read the text from this field
    this.control?.setValue(text, { emitEvent: false });
    if (text !== null) this.control?.markAsDirty();
    this.showPictures();
    this.contentChanged.emit(this.control?.value);
  }

  onInput(event: Event): void {
    this.addedStyles.remove(this.area.nativeElement, (event as InputEvent).inputType);
    this.onChange();
  }

  onKeyDown(event: KeyboardEvent): void {
    const command = findShortcut(event);
    if (!command) return;
    event.preventDefault();
    event.stopPropagation();
    this.executeCommand(command);
  }

  /** Pasted text loses its styles. Pictures can't be pasted, as they belong in the attachments. */
  onPaste(event: ClipboardEvent): void {
    this.insert(event, event.clipboardData);
  }

  /** What is dragged into the text counts as pasted. Within the text, the web view moves it by itself. */
  onDrop(event: DragEvent): void {
    const { isMoving } = this;
    this.isMoving = false;
    const place = document.caretRangeFromPoint?.(event.clientX, event.clientY);
    if (isMoving || !place || !this.area.nativeElement.contains(place.startContainer)) return;
    this.insert(event, event.dataTransfer, place);
  }

  executeCommand({ command, parameter }: EditorCommand): void {
    const wasOn = !!parameter && this.toolbarStyles.has(parameter);
    if (!this.getSelection()) this.focusRTE();
    if (parameter === 'block') document.execCommand('formatBlock', false, `<${command}>`);
    else if (parameter) document.execCommand(command);
    else keepSelection(this.area.nativeElement, () => document.execCommand(command));

    const styles = this.getStyles();
    // nothing is selected, so the format applies to the text that is typed next
    if (parameter && parameter !== 'block' && this.getSelection()?.isCollapsed) {
      if (wasOn) styles.delete(parameter);
      else styles.add(parameter);
    }
    this.toolbarStyles = styles;
  }

  async toggleEditor(): Promise<void> {
    this.rteEnabled = !this.rteEnabled;
    this.setContent(this.control?.value);
    if (this.rteEnabled) this.onChange();
    // the HTML or the text is only in the page after this
    await CoreUtils.nextTick();
    this.focusRTE();
  }

  async scanQR(): Promise<void> {
    const text = await CoreUtils.scanQR();
    if (!text) return;
    this.focusRTE();
    document.execCommand('insertText', false, text);
  }

  /** Sets the focus to the text, with the caret at its last position. */
  focusRTE(): void {
    if (!this.rteEnabled) return this.source.nativeElement.focus();
    const { lastRange } = this;
    const area = this.area.nativeElement;
    const range = lastRange ?? document.createRange();
    area.focus();
    if (!lastRange) range.setStart(area, area.childNodes.length); // the end of the text
    document
      .getSelection()
      ?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
  }

  showToolbar(): void {
    this.element.classList.add('has-focus');
    this.markAsTouched();
    this.toolbarHidden = false;
  }

  hideToolbar(): void {
    this.element.classList.remove('has-focus');
    this.toolbarHidden = this.isPhone;
  }

  async focusLeaves(): Promise<void> {
    // after this, it is known which element gets the focus
    await CoreUtils.nextTick();
    if (!this.element.contains(document.activeElement)) this.hideToolbar();
  }

  /** @param place Where to insert the text; by default, at the caret. */
  private insert(event: Event, data: DataTransfer | null, place?: Range): void {
    const html = data?.getData('text/html');
    const isPicture =
      !data?.getData('text/plain') && Array.from(data?.files ?? []).some(({ type }) => type.startsWith('image/'));
    if (!html && !isPicture) return;

    event.preventDefault();
    if (place) {
      this.area.nativeElement.focus();
      document.getSelection()?.collapse(place.startContainer, place.startOffset);
    }
    const pasted = cleanPasted(html ?? '');
    if (pasted.html) document.execCommand('insertHTML', false, pasted.html);
    if (isPicture || pasted.hasLostPictures) this.showMessage('core.editor.picturenotpasted', PASTE_MESSAGE_TIME);
  }

  /** The HTML; null when there is no text. */
  private getContent(): string | null {
    const area = this.area.nativeElement;
    const { value } = this.source.nativeElement;
    if (this.rteEnabled) return isEmpty(area) ? null : serialise(area);
    return isBlank(value) ? null : value;
  }

  private setContent(html?: string | null): void {
    this.lastRange = undefined;
    if (this.rteEnabled) fill(this.area.nativeElement, html);
    this.source.nativeElement.value = html ?? '';
    this.addedStyles.learn(this.area.nativeElement);
    this.isEmpty = this.getContent() === null;
    this.showPictures();
  }

  private showPictures(): void {
    if (this.rteEnabled) void this.pictures.show(this.area.nativeElement, this.component, this.componentId);
  }

  /** Called when the page sets another text in the form. */
  private contentSetByPage(text?: string | null): void {
    if (this.draft?.wins(text)) {
      this.control?.setValue(this.getContent(), { emitEvent: false });
      return;
    }
    this.control?.setValue(text, { emitEvent: false }); // the value may still be that of the draft
    this.setContent(text);
    this.infoMessage = undefined;
  }

  private async startDraft(original?: string | null): Promise<void> {
    const { control, element, contextLevel, contextInstanceId, elementId, draftExtraParams = {} } = this;
    const isOff = this.autoSave !== undefined && !CoreUtils.isTrueOrOne(this.autoSave);
    if (
      isOff ||
      !control ||
      !contextLevel ||
      contextInstanceId === undefined ||
      !elementId ||
      !CoreSites.getCurrentSite()
    )
      return;

    const restore = (text: string): void => {
      this.markAsTouched();
      control.setValue(text, { emitEvent: false });
      this.setContent(text);
      // the form around the editor also stores the text
      this.contentChanged.emit(control.value);
    };
    const showMessage = (key: string, time: number): void => this.showMessage(key, time);
    const title = findTitle(element);
    if (title) {
      const key: EditorDraftKey = [contextLevel, contextInstanceId, `id_${elementId}_title`, draftExtraParams];
      const draft = new EditorDraft(title, key, title.control.value, title.control.value);
      this.listeners.push(draft);
      void draft.start();
    }
    const key = [contextLevel, contextInstanceId, `id_${elementId}`, draftExtraParams] as const;
    this.draft = new EditorDraft({ control, element, restore, showMessage }, [...key], original, control.value);
    await this.draft.start();
  }

  private showMessage(key: string, time: number): void {
    clearTimeout(this.messageTimer);
    this.infoMessage = key;
    this.messageTimer = setTimeout(() => (this.infoMessage = undefined), time);
  }

  private listen(): void {
    const subscription = this.control?.valueChanges.subscribe((text) => {
      if (this.isReady) this.contentSetByPage(text);
      else this.textMeanwhile = text ?? null;
    });
    const onSelection = (): void => this.selectionChanged();
    this.zone.runOutsideAngular(() => document.addEventListener('selectionchange', onSelection));

    this.listeners.push(
      { off: () => subscription?.unsubscribe() },
      { off: () => document.removeEventListener('selectionchange', onSelection) },
      CoreDom.onWindowResize(() => void this.windowResized(), RESIZE_DELAY),
      CoreEvents.on(CoreEvents.KEYBOARD_CHANGE, () => void this.maximizeEditorSize()),
    );
  }

  private selectionChanged(): void {
    const selection = this.getSelection();
    const styles = this.getStyles();
    if (selection) this.lastRange = selection.getRangeAt(0).cloneRange();
    // This happens with each key, while the buttons rarely change. So Angular only checks the page if they do.
    if ([...styles].join() !== [...this.toolbarStyles].join()) this.zone.run(() => (this.toolbarStyles = styles));
  }

  private getStyles(): Set<string> {
    return formatsAt(document.getSelection()?.focusNode ?? null, this.area.nativeElement);
  }

  /** The selection, if it is inside the text. */
  private getSelection(): Selection | null {
    const selection = document.getSelection();
    return selection?.rangeCount && this.area.nativeElement.contains(selection.focusNode) ? selection : null;
  }

  private markAsTouched(): void {
    this.element.classList.remove('ion-untouched');
    this.element.classList.add('ion-touched');
  }

  private async windowResized(): Promise<void> {
    await CoreDomUtils.waitForResizeDone();
    this.isPhone = CoreScreen.isMobile;
    await this.maximizeEditorSize();
  }

  /** Gives the editor the height that is free on the page. */
  private async maximizeEditorSize(): Promise<void> {
    // the page needs this long until its elements have their final size
    await CoreUtils.nextTicks(5);
    const height = (await getFreeHeight(this.element)) + this.element.offsetHeight;
    if (height > MIN_HEIGHT) this.element.style.setProperty('--core-rte-height', `${height - 1}px`);
    else this.element.style.removeProperty('--core-rte-height');
  }

  /** Before the editor is shown, the page may still set a text in the form. */
  private async waitToBeShown(): Promise<void> {
    const attached = CoreDom.waitToBeInDOM(this.element);
    this.listeners.push({ off: () => attached.cancel() });
    await attached;
    for (
      let loading = this.element.closest('core-loading');
      loading;
      loading = loading.parentElement?.closest('core-loading') ?? null
    ) {
      await CoreDirectivesRegistry.waitDirectiveReady(loading, CoreLoadingComponent);
    }
  }
}

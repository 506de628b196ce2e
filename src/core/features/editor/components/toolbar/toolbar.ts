import { Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { EDITOR_FORMATS, type EditorFormat } from '../../classes/formats';

/** Width of a button, in pixels. */
const BUTTON_WIDTH = 44;

/** The buttons of the text editor. Those that don't fit are reached with arrows or a swipe. */
@Component({ selector: 'core-editor-toolbar', templateUrl: './toolbar.html', styleUrl: './toolbar.scss', standalone: false })
export class CoreEditorToolbarComponent {
  /** Whether the text can be formatted. */
  @Input() rteEnabled = false;
  /** The formats of the text at the caret, by the names of their elements. */
  @Input() formats: ReadonlySet<string> = new Set();
  /** Whether the toolbar can be hidden. */
  @Input() canHide = false;
  /** Id of the element that is edited. */
  @Input() controls?: string;

  @Output() readonly format = new EventEmitter<EditorFormat>();
  @Output() readonly toggleEditor = new EventEmitter<void>();
  @Output() readonly scanQR = new EventEmitter<void>();
  @Output() readonly hide = new EventEmitter<void>();

  readonly buttons = EDITOR_FORMATS;
  readonly canScanQR = CoreUtils.canScanQR();
  toolbarArrows = false;
  toolbarPrevHidden = true;
  toolbarNextHidden = false;
  slidesPerView = 6;

  @ViewChild('slides') private slides!: ElementRef<HTMLElement>;

  /** Shows as many buttons as fit. */
  updateToolbarButtons({ clientWidth }: HTMLElement): void {
    const count = this.slides.nativeElement.childElementCount;
    if (!clientWidth) return; // it is hidden
    this.toolbarArrows = clientWidth <= count * BUTTON_WIDTH;
    this.slidesPerView = this.toolbarArrows ? Math.max(1, Math.floor(clientWidth / BUTTON_WIDTH) - 2) : count;
    this.updateToolbarArrows();
  }

  updateToolbarArrows(index = this.getActiveIndex()): void {
    this.toolbarPrevHidden = index <= 0;
    this.toolbarNextHidden = index + this.slidesPerView >= this.slides.nativeElement.childElementCount;
  }

  toolbarNext(): void {
    this.scroll(this.slidesPerView);
  }

  toolbarPrev(): void {
    this.scroll(-this.slidesPerView);
  }

  private scroll(buttons: number): void {
    const behavior = CorePlatform.prefersReducedMotion() ? 'instant' : 'smooth';
    this.slides.nativeElement.scrollBy({ left: buttons * this.getSlideWidth() * (CorePlatform.isRTL ? -1 : 1), behavior });
  }

  /** Number of buttons before the first one that is seen. */
  private getActiveIndex(): number {
    return Math.round(Math.abs(this.slides.nativeElement.scrollLeft) / this.getSlideWidth()); // negative from right to left
  }

  private getSlideWidth(): number {
    return this.slides.nativeElement.firstElementChild?.clientWidth || BUTTON_WIDTH;
  }
}

import { Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { EDITOR_FORMATS, type EditorFormat } from '../../classes/formats';

/** Width of a button, in pixels. */
const BUTTON_WIDTH = 44;

/** The buttons of the text editor. If there isn't enough room, the others are reached with arrows or by swiping. */
@Component({
  selector: 'core-editor-toolbar',
  templateUrl: './toolbar.html',
  styleUrl: './toolbar.scss',
  standalone: false,
})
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
    // the toolbar is hidden and has no width
    if (!clientWidth) return;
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
    this.slides.nativeElement.scrollBy({
      left: buttons * this.getSlideWidth() * (CorePlatform.isRTL ? -1 : 1),
      behavior,
    });
  }

  /** The number of buttons that are scrolled out on the left. */
  private getActiveIndex(): number {
    // in languages that are written from right to left, the position is negative
    return Math.round(Math.abs(this.slides.nativeElement.scrollLeft) / this.getSlideWidth());
  }

  private getSlideWidth(): number {
    return this.slides.nativeElement.firstElementChild?.clientWidth || BUTTON_WIDTH;
  }
}

import {
  type AfterViewInit,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { CoreDom } from '@/core/singletons/dom';

/** Time that a text area may need until it shows that it was emptied, in milliseconds. */
const RENDER_TIME = 300;

/** Makes a text area as high as its text. */
@Directive({ selector: 'textarea[core-auto-rows], ion-textarea[core-auto-rows]', standalone: false })
export class CoreAutoRowsDirective implements AfterViewInit, OnChanges, OnDestroy {
  /** The text. Pages pass it so that the directive notices each change. */
  @Input({ alias: 'core-auto-rows' }) value?: string | null;

  @Output() readonly onResize = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLTextAreaElement | HTMLIonTextareaElement>>(ElementRef).nativeElement;
  private readonly visible = CoreDom.waitToBeVisible(this.element); // it has no height before it is visible
  private height = 0;

  private get textArea(): HTMLTextAreaElement | null {
    return this.element instanceof HTMLTextAreaElement ? this.element : this.element.querySelector('textarea');
  }

  async ngAfterViewInit(): Promise<void> {
    await this.visible;
    if ('getInputElement' in this.element) await this.element.getInputElement();
    this.resize();
  }

  ngOnChanges({ value }: SimpleChanges): void {
    this.resize();
    if (value?.currentValue === '') setTimeout(() => this.resize(), RENDER_TIME);
    // the text was set by the page and not typed, so it is in the text area only after this
    else if (this.textArea?.value !== this.value) setTimeout(() => this.resize());
  }

  ngOnDestroy(): void {
    this.visible.cancel();
  }

  private resize(): void {
    const area = this.textArea;
    if (!area) return;

    // makes the area small first, as its height would never get less otherwise
    area.style.height = '1px';
    const height = area.scrollHeight;
    area.style.height = `${height}px`;
    if (height === this.height) return;
    this.height = height;
    this.onResize.emit();
  }
}

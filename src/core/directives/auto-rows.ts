import {
  type AfterViewInit, Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, type OnDestroy, Output, type SimpleChanges,
} from '@angular/core';
import { CoreDom } from '@/core/singletons/dom';

/** A text area that is emptied may need a moment to render. */
const RENDER_TIME = 300;

/** Makes a text area as tall as its text. */
@Directive({ selector: 'textarea[core-auto-rows], ion-textarea[core-auto-rows]', standalone: false })
export class CoreAutoRowsDirective implements AfterViewInit, OnChanges, OnDestroy {
  /** The text, so that the directive learns of every change. */
  @Input({ alias: 'core-auto-rows' }) value?: string | null;

  @Output() readonly onResize = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLTextAreaElement | HTMLIonTextareaElement>>(ElementRef).nativeElement;
  private readonly visible = CoreDom.waitToBeVisible(this.element); // it has no height before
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
    else if (this.textArea?.value !== this.value) setTimeout(() => this.resize()); // nobody typed it: the area gets it in a moment
  }

  ngOnDestroy(): void {
    this.visible.cancel();
  }

  private resize(): void {
    const area = this.textArea;
    if (!area) return;

    area.style.height = '1px'; // so that it can also shrink
    const height = area.scrollHeight;
    area.style.height = `${height}px`;
    if (height === this.height) return;
    this.height = height;
    this.onResize.emit();
  }
}

import { type AfterViewInit, Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';

/** The kit's text area needs a moment to render. */
const RENDER_TIME = 300;

/** Makes a text area as tall as its text. */
@Directive({ selector: 'textarea[core-auto-rows], ion-textarea[core-auto-rows]', standalone: false })
export class CoreAutoRowsDirective implements AfterViewInit, OnChanges {
  /** The text, so that the directive learns of every change. */
  @Input({ alias: 'core-auto-rows' }) value?: string | null;

  @Output() readonly onResize = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private height = 0;

  ngAfterViewInit(): void {
    setTimeout(() => this.resize(), RENDER_TIME);
  }

  ngOnChanges({ value }: SimpleChanges): void {
    this.resize();
    if (value?.currentValue === '') setTimeout(() => this.resize(), RENDER_TIME);
  }

  private resize(): void {
    const area = this.element instanceof HTMLTextAreaElement ? this.element : this.element.querySelector('textarea');
    if (!area) return;

    area.style.height = '1px'; // so that it can also shrink
    const height = area.scrollHeight;
    area.style.height = `${height}px`;
    if (height === this.height) return;
    this.height = height;
    this.onResize.emit();
  }
}

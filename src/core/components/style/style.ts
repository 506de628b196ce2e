import { Component, ElementRef, inject, Input, type OnChanges, ViewEncapsulation } from '@angular/core';
import { prefixCSS } from './prefix-css';

/** Adds a style sheet to the document. It can be limited to the elements inside others. */
@Component({ selector: 'core-style', template: '', encapsulation: ViewEncapsulation.None, standalone: false })
export class CoreStyleComponent implements OnChanges {
  @Input() css?: string | null = '';
  /** A selector. The styles only apply to elements inside those that match it. */
  @Input() prefix?: string = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    const style = document.createElement('style');
    style.textContent = prefixCSS(this.css ?? '', this.prefix ?? '');
    this.element.replaceChildren(style);
  }
}

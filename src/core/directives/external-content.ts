import { Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';

@Directive({ selector: '[core-external-content]', standalone: false })
export class CoreExternalContentDirective implements OnChanges {
  @Input() siteId?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() src?: string | null;
  @Input() href?: string | null;
  // eslint-disable-next-line @angular-eslint/no-input-rename -- an attribute that browsers do not load
  @Input({ alias: 'target-src' }) targetSrc?: string | null;
  @Input() poster?: string | null;

  @Output() readonly onLoad = new EventEmitter<void>();

  ready!: () => Promise<void>;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    for (const name of ['src', 'href', 'poster'] as const) {
      if (this[name]) this.element.setAttribute(name, this[name]);
    }
  }
}

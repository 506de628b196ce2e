import { Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';

@Directive({ selector: 'core-format-text', standalone: false })
export class CoreFormatTextDirective implements OnChanges {
  @Input() text?: string | null;
  @Input() siteId?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isNotOff }) adaptImg = true;
  @Input({ transform: isOn }) clean = false;
  @Input({ transform: isOn }) singleLine = false;
  @Input() highlight?: string;
  @Input() filter?: unknown;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  @Input({ transform: isOn }) wsNotFiltered = false;
  @Input({ transform: isNotOff }) captureLinks = true;
  @Input() openLinksInApp?: unknown;
  @Input({ transform: isOn }) hideIfEmpty = false;
  @Input({ transform: isOn }) disabled = false;
  @Input() fullOnClick?: unknown;
  @Input() fullTitle?: string;
  @Input() maxHeight?: number | string;

  @Output() readonly afterRender = new EventEmitter<void>();
  @Output() readonly onClick = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    this.element.textContent = this.text ?? '';
  }

  ready!: () => Promise<void>;
}

import { Directive, ElementRef, EventEmitter, inject, Input, type OnChanges, type OnInit, Output, type SimpleChanges } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreDom } from '@/core/singletons/dom';

/** Makes any element a button, for the pointer and for the keyboard. */
@Directive({ selector: '[ariaButtonClick]', standalone: false })
export class CoreAriaButtonClickDirective implements OnInit, OnChanges {
  @Input({ transform: isOn }) disabled = false;

  @Output() readonly ariaButtonClick = new EventEmitter<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    CoreDom.initializeClickableElementA11y(this.element, (event) => this.ariaButtonClick.emit(event));
    if (this.disabled) this.updateTabIndex(); // the change came before there was an index
  }

  ngOnChanges({ disabled }: SimpleChanges): void {
    if (disabled) this.updateTabIndex();
  }

  /** The keyboard passes over a disabled button. */
  private updateTabIndex(): void {
    const [from, to] = this.disabled ? ['0', '-1'] : ['-1', '0'];
    if (this.element.getAttribute('tabindex') === from) this.element.setAttribute('tabindex', to);
  }
}

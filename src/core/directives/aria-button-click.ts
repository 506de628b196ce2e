import {
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreDom } from '@/core/singletons/dom';

/** Makes an element work as a button, with the pointer and with the keyboard. */
@Directive({ selector: '[ariaButtonClick]', standalone: false })
export class CoreAriaButtonClickDirective implements OnInit, OnChanges {
  @Input({ transform: isOn }) disabled = false;

  @Output() readonly ariaButtonClick = new EventEmitter<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    CoreDom.initializeClickableElementA11y(this.element, (event) => this.ariaButtonClick.emit(event));
    // the directive was disabled before the element got its tab index
    if (this.disabled) this.updateTabIndex();
  }

  ngOnChanges({ disabled }: SimpleChanges): void {
    if (disabled) this.updateTabIndex();
  }

  /** A disabled button can't be reached with the Tab key. */
  private updateTabIndex(): void {
    const [from, to] = this.disabled ? ['0', '-1'] : ['-1', '0'];
    if (this.element.getAttribute('tabindex') === from) this.element.setAttribute('tabindex', to);
  }
}

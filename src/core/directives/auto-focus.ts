import { type AfterViewInit, Directive, ElementRef, inject, Input } from '@angular/core';
import { isNotOff } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';

/** Time that a page needs to slide in, in milliseconds. If the keyboard opened before, the page would jump. */
const DELAY = 540;

/** Sets the focus to an input as soon as it is visible. */
@Directive({ selector: '[core-auto-focus]', standalone: false })
export class CoreAutoFocusDirective implements AfterViewInit {
  @Input({ alias: 'core-auto-focus', transform: isNotOff }) autoFocus = true;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngAfterViewInit(): Promise<void> {
    if (!this.autoFocus) return;
    await CoreDom.waitToBeInDOM(this.element);
    await CoreUtils.wait(DELAY);
    // if this fails, the user can still tap the input
    await CoreUtils.ignoreErrors(CoreDomUtils.focusElement(this.element));
  }
}

import { type AfterViewInit, Directive, ElementRef, inject, Input } from '@angular/core';
import { isNotOff } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';

/** A page takes this long to come in. A keyboard that opens meanwhile would make it jump. */
const DELAY = 540;

/** Gives an input the focus as soon as the user sees it. */
@Directive({ selector: '[core-auto-focus]', standalone: false })
export class CoreAutoFocusDirective implements AfterViewInit {
  @Input({ alias: 'core-auto-focus', transform: isNotOff }) autoFocus = true;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngAfterViewInit(): Promise<void> {
    if (!this.autoFocus) return;
    await CoreDom.waitToBeInDOM(this.element);
    await CoreUtils.wait(DELAY);
    await CoreUtils.ignoreErrors(CoreDomUtils.focusElement(this.element)); // the user can still tap it
  }
}

import {
  Component,
  type ComponentRef,
  ElementRef,
  inject,
  Input,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import type { CoreModalComponent } from '@/core/classes/modal-component';
import { CoreModals } from '@/core/services/modals';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { getFocused } from '@/core/singletons/dom/focus';
import { nameDialog } from '@/core/singletons/dom/names';

/** How long the sheet takes to slide in or out, in milliseconds. */
const SLIDE_TIME = 300;

/** The lowest z-index of a sheet, so that it is in front of everything that the UI kit opens. */
const BASE_INDEX = 20000;

/** A sheet at the bottom of the screen, which shows another component. */
@Component({
  selector: 'core-sheet-modal',
  template:
    '<div class="backdrop"></div><div #wrapper class="wrapper" role="dialog" aria-modal="true" tabindex="-1"><ng-container #place></ng-container></div>',
  styleUrl: './sheet-modal.scss',
  standalone: false,
})
export class CoreSheetModalComponent<T extends CoreModalComponent> {
  @Input() component!: Type<T>;
  @Input() componentProps?: object;

  @ViewChild('place', { read: ViewContainerRef, static: true }) private place?: ViewContainerRef;

  @ViewChild('wrapper', { static: true }) private wrapper?: ElementRef<HTMLElement>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private content?: ComponentRef<T>;
  private focusedBefore?: HTMLElement;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  /** Slides the sheet in. Answers the component that it shows. */
  async show(): Promise<T> {
    this.content = this.getPlace().createComponent(this.component);
    Object.assign(this.content.instance, this.componentProps);
    this.content.changeDetectorRef.detectChanges();

    await CoreUtils.nextTick();
    this.element.style.zIndex = `${BASE_INDEX + CoreModals.getTopOverlayIndex()}`;
    this.element.classList.add('active');
    await CoreUtils.wait(SLIDE_TIME);
    // the focus returns to this element when the sheet is closed
    this.focusedBefore = getFocused();
    if (this.wrapper) nameDialog(this.wrapper.nativeElement, this.wrapper.nativeElement);
    this.wrapper?.nativeElement.focus();

    const instance = CoreDirectivesRegistry.resolve(this.content.location.nativeElement as HTMLElement, this.component);
    if (!instance) throw new Error('Modal not mounted properly');
    return instance;
  }

  /** Slides the sheet out. */
  async hide(): Promise<void> {
    this.getPlace();
    this.element.classList.remove('active');
    await CoreUtils.wait(SLIDE_TIME);
    this.content?.destroy();
    this.focusedBefore?.focus();
  }

  private getPlace(): ViewContainerRef {
    if (!this.place) throw new Error("CoreSheetModalComponent wasn't mounted properly");
    return this.place;
  }
}

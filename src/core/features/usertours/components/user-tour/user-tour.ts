import {
  Component,
  type ComponentRef,
  ElementRef,
  EventEmitter,
  HostBinding,
  inject,
  Input,
  NgModule,
  type OnDestroy,
  Output,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import { COLLAPSIBLE_HEADER_UPDATED } from '@/core/directives/collapsible-header';
import { MAIN_MENU_VISIBILITY_UPDATED } from '@/core/features/mainmenu/constants';
import type { BackButtonEvent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSharedModule } from '@/core/shared.module';
import { findOpenOverlay } from '@/core/singletons/coming-overlays';
import { CoreComponentsRegistry } from '@/core/singletons/components-registry';
import { CoreDom } from '@/core/singletons/dom';
import { focusText, getFocused } from '@/core/singletons/dom/focus';
import { nameDialog } from '@/core/singletons/dom/names';
import { CoreEvents } from '@/core/singletons/events';
import { whenReleased } from '@/core/singletons/idle';
import { CoreUserToursFocusLayout } from '../../classes/focus-layout';
import { CoreUserToursPopoverLayout } from '../../classes/popover-layout';
import { CoreUserTours } from '../../services/user-tours';
import type { CoreInlineStyles, CoreUserTourAlignment, CoreUserTourSide } from '../../types';

const ANIMATION_TIME = 200;
const BACK_BUTTON_PRIORITY = 100;

/**
 * A tour can't be closed before this time. People may have been about to tap something else, and would close it without
 * reading. In milliseconds.
 */
const MIN_TIME = 1000;

/** Darkens the screen around an element, and explains it. */
@Component({
  selector: 'core-user-tours-user-tour',
  templateUrl: './user-tour.html',
  styleUrl: './user-tour.scss',
  standalone: false,
})
export class CoreUserToursUserTourComponent implements OnDestroy {
  /** The element to which the tour belongs. */
  @Input() container!: HTMLElement;
  @Input() id!: string;
  @Input() component!: Type<unknown>;
  @Input() componentProps?: Record<string, unknown>;
  @Input() focus?: HTMLElement;
  @Input() side?: CoreUserTourSide;
  @Input() alignment?: CoreUserTourAlignment;

  @Output() readonly beforeDismiss = new EventEmitter<void>();
  @Output() readonly afterDismiss = new EventEmitter<void>();

  @HostBinding('class.is-active') active = false;
  @HostBinding('class.is-popover') popover = false;
  @HostBinding('class.backdrop') readonly backdrop = true;

  focusStyles?: CoreInlineStyles;
  popoverWrapperStyles?: CoreInlineStyles;
  popoverWrapperArrowStyles?: CoreInlineStyles;
  /** The part of the popover's `transform` that sets its position. Animations add theirs. */
  wrapperTransform = '';
  lastActivatedTime = 0;

  @ViewChild('wrapper', { static: true }) private wrapper!: ElementRef<HTMLElement>;
  @ViewChild('content', { read: ViewContainerRef, static: true }) private place!: ViewContainerRef;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private content?: ComponentRef<unknown>;
  private listeners: { off(): void }[] = [];
  private isDismissed = false;

  constructor() {
    CoreComponentsRegistry.register(this.element, this);
    this.element.addEventListener('click', (event) => this.dismissOnBackOrBackdrop(event.target as Element));
  }

  ngOnDestroy(): void {
    this.deactivate();
  }

  /** Ends when the tour is visible. If there is no element to explain, the tour is closed. */
  async show(): Promise<void> {
    this.content = this.place.createComponent(this.component);
    for (const [name, value] of Object.entries(this.componentProps ?? {})) this.content.setInput(name, value);
    this.content.changeDetectorRef.detectChanges();
    nameDialog(this.wrapper.nativeElement, this.wrapper.nativeElement);
    await CoreDomUtils.waitForImages(this.wrapper.nativeElement);
    await whenReleased(); // a tap that has begun would end in the tour
    if (this.isDismissed) return;
    if (this.focus && !CoreDom.isElementVisible(this.focus)) return this.dismiss(false);

    this.calculateStyles();
    this.activate();
    await this.animate(1.2, 1);
    if (this.active) this.takeKeyboard();
  }

  /** Ends when the tour is hidden. It can be shown again. */
  async hide(): Promise<void> {
    if (this.active) await this.animate(1, 1.2);
    this.content?.destroy();
    this.deactivate();
  }

  /** @param acknowledge Whether to store that the user has seen the tour. */
  async dismiss(acknowledge = true): Promise<void> {
    if (this.isDismissed) return;
    this.isDismissed = true;
    this.beforeDismiss.emit();
    await this.hide();
    this.element.remove();
    if (acknowledge) await CoreUserTours.acknowledge(this.id);
    this.afterDismiss.emit();
  }

  private activate(): void {
    if (this.active) return;
    this.active = true;
    this.lastActivatedTime = Date.now();

    const onBackButton = (event: Event): void => {
      (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, () => this.dismissOnBackOrBackdrop());
    };
    this.listen(document, 'ionBackButton', onBackButton);
    if (!this.focus) return;

    // Moves the hole when the explained element moves.
    const update = (): void => this.calculateStyles();
    this.listeners.push(
      CoreEvents.on(COLLAPSIBLE_HEADER_UPDATED, update),
      CoreEvents.on(MAIN_MENU_VISIBILITY_UPDATED, update),
      CoreDom.onWindowResize(update),
    );
    this.listen(document, 'transitionend', update); // bars may slide in or out, and move the element
    const content = CoreDom.closest<HTMLIonContentElement>(this.focus, 'ion-content');
    if (!content) return;
    content.scrollEvents = true;
    this.listen(content, 'ionScrollEnd', update);
  }

  /** Keeps the focus inside the tour, so that the keyboard can't reach the page behind it. */
  private takeKeyboard(): void {
    const owner = document.activeElement as HTMLElement | null;
    const wrapper = this.wrapper.nativeElement;
    wrapper.focus({ preventScroll: true });
    this.listen(document, 'focusin', ({ target }) => {
      if (!wrapper.contains(target as Node) && !findOpenOverlay()) wrapper.focus({ preventScroll: true });
    });
    this.listeners.push({
      off: () => {
        owner?.focus({ preventScroll: true });
        const focused = getFocused();
        if (focused && !wrapper.contains(focused)) return;
        // the tour has come while its page was sliding in, and the one before had the focus
        const titles = Array.from(document.querySelectorAll<HTMLElement>('ion-router-outlet h1'));
        const title = titles.find((candidate) => candidate.checkVisibility());
        if (title) focusText(title);
      },
    });
  }

  private deactivate(): void {
    this.active = false;
    this.listeners.splice(0).forEach((listener) => listener.off());
  }

  private listen(target: EventTarget, name: string, listener: (event: Event) => void): void {
    target.addEventListener(name, listener);
    this.listeners.push({ off: () => target.removeEventListener(name, listener) });
  }

  private calculateStyles(): void {
    if (!this.focus) return;
    this.focusStyles = new CoreUserToursFocusLayout(this.focus).inlineStyles;
    if (!this.side || !this.alignment) throw new Error('Cannot create a focused user tour without side and alignment');

    const layout = new CoreUserToursPopoverLayout(this.focus, this.side, this.alignment);
    this.popover = true;
    this.popoverWrapperStyles = layout.wrapperInlineStyles;
    this.popoverWrapperArrowStyles = layout.wrapperArrowInlineStyles;
    this.wrapperTransform = layout.wrapperStyles.transform;
  }

  private dismissOnBackOrBackdrop(target?: Element): void {
    if (!this.active || Date.now() - this.lastActivatedTime < MIN_TIME || target?.closest('.user-tour-wrapper')) return;
    void this.dismiss();
  }

  /** Fades the tour in or out. Meanwhile, the popover changes from one scale to another. */
  private async animate(from: number, to: number): Promise<void> {
    const options = { duration: CorePlatform.prefersReducedMotion() ? 0 : ANIMATION_TIME };
    const transform = [from, to].map((scale) => `${this.wrapperTransform} scale(${scale})`);
    await Promise.all([
      this.element.animate({ opacity: from > to ? [0, 1] : [1, 0] }, options).finished,
      this.wrapper.nativeElement.animate({ transform }, options).finished,
    ]);
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [CoreUserToursUserTourComponent] })
export class CoreUserToursComponentsModule {}

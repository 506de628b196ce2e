import { Directive, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { CoreIcons } from '@/core/singletons/icons';

/** In pixels. */
const DEFAULT_HEIGHT = 80;
/** Height of the button below a shortened text, as in the style sheet. */
const TOGGLE_HEIGHT = 28;

/** Shortens a long text on phones, and adds a button that shows all of it. The styles are in the global style sheet. */
@Directive({ selector: '[collapsible-item]', standalone: false })
export class CoreCollapsibleItemDirective implements OnInit, OnDestroy {
  /** The height of the shortened text in pixels. With null or undefined, the element stays unchanged. */
  @Input({ alias: 'collapsible-item' }) height: number | string | null | undefined = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly toggle = document.createElement('button');
  private readonly visible = CoreDom.waitToBeVisible(this.element); // it has no height before it is visible
  private readonly changes = new MutationObserver((records) => {
    const isOwn = (node: Node): boolean => this.toggle.contains(node);
    if (records.some(({ target, addedNodes }) => !isOwn(target) && !Array.from(addedNodes).every(isOwn)))
      void this.measure();
  });
  private isDestroyed = false;

  private get isCollapsed(): boolean {
    return this.element.classList.contains('collapsible-collapsed');
  }

  async ngOnInit(): Promise<void> {
    if (this.height === null || this.height === undefined) {
      this.element.removeAttribute('collapsible-item');
      return;
    }

    this.element.classList.add('collapsible-item');
    this.toggle.type = 'button';
    this.toggle.className = 'collapsible-toggle';
    this.toggle.innerHTML = `<ion-icon class="collapsible-toggle-arrow" src="${CoreIcons.getIconSrc('font-awesome', 'solid', 'chevron-down')}" aria-hidden="true"></ion-icon>`;
    this.toggle.addEventListener('click', (event) => this.elementClicked(event));

    await this.visible;
    this.changes.observe(this.element, { childList: true, subtree: true, characterData: true });
    // images have no height before they are loaded
    this.element.addEventListener('load', () => void this.measure(), { capture: true });
    this.element.addEventListener('focusin', ({ target }) => this.showFocused(target as Element));
    await this.measure();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.visible.cancel();
    this.changes.disconnect();
  }

  /** Handles a click on the element. Only clicks on the button have an effect. */
  elementClicked(event: Event): void {
    if (event.defaultPrevented || !(event.target instanceof Node) || !this.toggle.contains(event.target)) return;
    event.preventDefault();
    // otherwise the row around the text might open
    event.stopPropagation();
    this.setCollapsed(!this.isCollapsed);
  }

  /** Shows the whole text when the keyboard moves the focus to a link in its hidden part. */
  private showFocused(focused: Element): void {
    if (!this.isCollapsed || this.toggle.contains(focused)) return;
    const { element } = this;
    // the browser may have scrolled the element to make the link visible
    const end = focused.getBoundingClientRect().bottom + element.scrollTop;
    element.scrollTop = 0;
    if (end <= element.getBoundingClientRect().bottom - TOGGLE_HEIGHT) return;
    // the text must have its full height at once, without the animation
    element.style.transition = 'none';
    this.setCollapsed(false);
    focused.scrollIntoView({ block: 'nearest' });
    element.style.transition = '';
  }

  private async measure(): Promise<void> {
    await CoreUtils.nextTick();
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-format-text');
    if (this.isDestroyed) return;

    const { classList, style } = this.element;
    const maxHeight = Number(this.height) || DEFAULT_HEIGHT;
    const wasOpen = classList.contains('collapsible-enabled') && !this.isCollapsed;
    classList.remove('collapsible-enabled', 'collapsible-collapsed');
    classList.add('collapsible-loading-height');
    // a text that is only a little too long is shown whole, as the button would need more room than is saved
    const isLong = this.element.offsetHeight > maxHeight + TOGGLE_HEIGHT;
    classList.remove('collapsible-loading-height');

    // only changes by the user are animated
    style.transition = 'none';
    classList.toggle('collapsible-enabled', isLong);
    if (isLong) {
      style.setProperty('--collapsible-height', `${maxHeight}px`);
      if (!this.element.contains(this.toggle)) this.element.append(this.toggle);
    } else {
      this.toggle.remove();
    }
    this.setCollapsed(isLong && !wasOpen);
    // reading the position applies the new height before the animation is allowed again
    this.element.getBoundingClientRect();
    style.transition = '';
  }

  private setCollapsed(collapsed: boolean): void {
    this.element.classList.toggle('collapsible-collapsed', collapsed);
    this.toggle.setAttribute('aria-expanded', String(!collapsed));
    this.toggle.setAttribute('aria-label', Translate.instant(collapsed ? 'core.expand' : 'core.collapse'));
  }
}

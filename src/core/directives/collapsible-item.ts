import { Directive, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { CoreIcons } from '@/core/singletons/icons';

/** In pixels. */
const DEFAULT_HEIGHT = 80;
/** What the button needs below a cut text, as in the style sheet. */
const TOGGLE_HEIGHT = 28;

/** Cuts a long text on a phone, with a button that shows all of it. The look is in the global style sheet. */
@Directive({ selector: '[collapsible-item]', standalone: false })
export class CoreCollapsibleItemDirective implements OnInit, OnDestroy {
  /** The height of the cut text in pixels. Nothing at all leaves the element as it is. */
  @Input({ alias: 'collapsible-item' }) height: number | string | null | undefined = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly toggle = document.createElement('button');
  private readonly visible = CoreDom.waitToBeVisible(this.element); // it has no height before
  private readonly changes = new MutationObserver((records) => {
    const isOwn = (node: Node): boolean => this.toggle.contains(node);
    if (records.some(({ target, addedNodes }) => !isOwn(target) && !Array.from(addedNodes).every(isOwn))) void this.measure();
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
    this.toggle.innerHTML =
      `<ion-icon class="collapsible-toggle-arrow" src="${CoreIcons.getIconSrc('font-awesome', 'solid', 'chevron-down')}" aria-hidden="true"></ion-icon>`;
    this.toggle.addEventListener('click', (event) => this.elementClicked(event));

    await this.visible;
    this.changes.observe(this.element, { childList: true, subtree: true, characterData: true });
    this.element.addEventListener('load', () => void this.measure(), { capture: true }); // images have their height then
    this.element.addEventListener('focusin', ({ target }) => this.showFocused(target as Element));
    await this.measure();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.visible.cancel();
    this.changes.disconnect();
  }

  /** Handles a click somewhere on the element: only one on the button does something. */
  elementClicked(event: Event): void {
    if (event.defaultPrevented || !(event.target instanceof Node) || !this.toggle.contains(event.target)) return;
    event.preventDefault();
    event.stopPropagation(); // the row around may open something
    this.setCollapsed(!this.isCollapsed);
  }

  /** Who comes by keyboard to a link below the cut sees it. */
  private showFocused(focused: Element): void {
    if (!this.isCollapsed || this.toggle.contains(focused)) return;
    const { element } = this;
    const end = focused.getBoundingClientRect().bottom + element.scrollTop; // the browser has brought it into view already
    element.scrollTop = 0;
    if (end <= element.getBoundingClientRect().bottom - TOGGLE_HEIGHT) return;
    element.style.transition = 'none'; // it has to have its place right now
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
    const isLong = this.element.offsetHeight > maxHeight + TOGGLE_HEIGHT; // else the whole text takes less room than its beginning
    classList.remove('collapsible-loading-height');

    style.transition = 'none'; // only the user sees it move
    classList.toggle('collapsible-enabled', isLong);
    if (isLong) {
      style.setProperty('--collapsible-height', `${maxHeight}px`);
      if (!this.element.contains(this.toggle)) this.element.append(this.toggle);
    } else {
      this.toggle.remove();
    }
    this.setCollapsed(isLong && !wasOpen);
    this.element.getBoundingClientRect(); // applies the new height
    style.transition = '';
  }

  private setCollapsed(collapsed: boolean): void {
    this.element.classList.toggle('collapsible-collapsed', collapsed);
    this.toggle.setAttribute('aria-expanded', String(!collapsed));
    this.toggle.setAttribute('aria-label', Translate.instant(collapsed ? 'core.expand' : 'core.collapse'));
  }
}

import { type AfterViewInit, Component, ElementRef, inject, Input, type OnDestroy, ViewChild } from '@angular/core';
import { CoreContextMenuComponent } from '@/core/components/context-menu/context-menu';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { findHeader, findPage } from './header';

const MENU = 'core-context-menu';

/**
 * Shows its buttons in the header of the page, wherever it is in the page. The entries of a context menu among them are
 * added to the menu that is in the header.
 */
@Component({
  selector: 'core-navbar-buttons',
  template: '<div #buttons><ng-content></ng-content></div>',
  styles: ':host, div { display: contents; }',
  standalone: false,
})
export class CoreNavBarButtonsComponent implements AfterViewInit, OnDestroy {
  /** The side of the header: "start" or "end". Without it, the buttons stay where they are in the page. */
  @Input() slot?: string;
  /**
   * Whether the buttons come before those that are in the header already. The attribute alone, without a value, is
   * enough.
   */
  @Input() prepend?: unknown;

  @ViewChild('buttons', { static: true }) private buttons!: ElementRef<HTMLElement>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** The element in the header that holds the buttons. */
  private readonly place = document.createElement('ion-buttons');
  /** Ends when the elements around are drawn. Before that, it isn't known which header is visible. */
  private readonly rendered = CoreUtils.waitFor(() => {
    const parent = this.element.parentElement;
    return !!parent && getComputedStyle(parent).display !== '';
  });
  private mergedMenu?: CoreContextMenuComponent;
  private isHidden = false;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  async ngAfterViewInit(): Promise<void> {
    if (!this.slot) return;
    this.element.style.visibility = 'hidden'; // until the buttons are in the header
    await this.rendered;
    this.moveToHeader(this.slot);
    this.element.style.visibility = '';
  }

  ngOnDestroy(): void {
    this.rendered.cancel();
    this.place.remove();
  }

  /** Hides the buttons while another page is shown, or shows them again. */
  forceHide(hide: boolean): void {
    this.isHidden = hide;
    this.place.hidden = hide;
    if (hide) this.mergedMenu?.removeMergedItems();
    else this.mergedMenu?.restoreMergedItems();
  }

  private moveToHeader(slot: string): void {
    const toolbar = findHeader(this.element)?.querySelector('ion-toolbar');
    if (!toolbar) return;

    const others = Array.from(toolbar.querySelectorAll(`ion-buttons[slot="${slot}"]`));
    const menus = others.flatMap((place) => Array.from(place.querySelectorAll(MENU)));
    const pageMenu = CoreDirectivesRegistry.resolve(
      menus.find((menu) => this.isOfThisPage(menu)),
      CoreContextMenuComponent,
    );

    this.place.slot = slot;
    this.place.append(this.buttons.nativeElement);
    CoreDirectivesRegistry.register(this.place, this);
    const isFirst = this.prepend !== undefined && !CoreUtils.isFalseOrZero(this.prepend);
    if (isFirst) toolbar.insertBefore(this.place, others[0] ?? null);
    else toolbar.append(this.place);

    const ownMenu = CoreDirectivesRegistry.resolve(this.place.querySelector(MENU), CoreContextMenuComponent);
    if (pageMenu) ownMenu?.mergeContextMenus(pageMenu);
    this.mergedMenu = ownMenu ?? undefined;
    if (this.isHidden) this.forceHide(true);
  }

  /**
   * Whether a menu in the header belongs to this page, or to a page around it. Entries must not be added to the menu of
   * another tab, as that may be hidden.
   */
  private isOfThisPage(menu: Element): boolean {
    const owner = CoreDirectivesRegistry.resolve(menu.closest('ion-buttons'), CoreNavBarButtonsComponent);
    return !owner || !!findPage(owner.element)?.contains(this.element);
  }
}

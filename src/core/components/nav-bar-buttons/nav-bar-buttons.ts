import { type AfterViewInit, Component, ElementRef, inject, Input, type OnDestroy, ViewChild } from '@angular/core';
import { CoreContextMenuComponent } from '@/core/components/context-menu/context-menu';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { findHeader, findPage } from './header';

const MENU = 'core-context-menu';

/** Shows its buttons in the header of the page, from anywhere in the page. A context menu among them joins the one of the header. */
@Component({
  selector: 'core-navbar-buttons',
  template: '<div #buttons><ng-content></ng-content></div>',
  styles: ':host, div { display: contents; }',
  standalone: false,
})
export class CoreNavBarButtonsComponent implements AfterViewInit, OnDestroy {
  /** The side of the header, "start" or "end". Without it the buttons stay where they are. */
  @Input() slot?: string;
  /** Whether to stand before the buttons that are there already. An attribute without a value is enough. */
  @Input() prepend?: unknown;

  @ViewChild('buttons', { static: true }) private buttons!: ElementRef<HTMLElement>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Where the buttons stand in the header. */
  private readonly place = document.createElement('ion-buttons');
  /** Until the content around has rendered its slot, nobody can tell which headers are seen. */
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
    this.element.style.visibility = 'hidden'; // until they stand in their place
    await this.rendered;
    this.moveToHeader(this.slot);
    this.element.style.visibility = '';
  }

  ngOnDestroy(): void {
    this.rendered.cancel();
    this.place.remove();
  }

  /** Takes the buttons off the header for as long as another page is shown, or puts them back. */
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
    const pageMenu = CoreDirectivesRegistry.resolve(menus.find((menu) => this.isOfThisPage(menu)), CoreContextMenuComponent);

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

  /** Whether a menu of the header is always there when these buttons are. One of another tab's page is not. */
  private isOfThisPage(menu: Element): boolean {
    const owner = CoreDirectivesRegistry.resolve(menu.closest('ion-buttons'), CoreNavBarButtonsComponent);
    return !owner || !!findPage(owner.element)?.contains(this.element);
  }
}

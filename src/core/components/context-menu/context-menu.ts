import { ChangeDetectorRef, Component, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { auditTime, Subject } from 'rxjs';
import type { CoreContextMenuItemComponent } from '@/core/components/context-menu-item/context-menu-item';
import { CoreContextMenuPopoverComponent } from '@/core/components/context-menu-popover/context-menu-popover';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/** Many items come and go while a page builds: they are looked at together. */
const UPDATE_DELAY = 250;

/** A button that opens a menu of the actions declared inside it, as long as there is one to show. */
@Component({ selector: 'core-context-menu', templateUrl: './context-menu.html', styles: ':host { display: contents; }', standalone: false })
export class CoreContextMenuComponent implements OnInit, OnDestroy {
  @Input() icon = 'ellipsis-vertical';
  /** Stands above the actions. */
  @Input() title?: string;
  /** The title when not given. */
  @Input('aria-label') ariaLabel?: string;

  readonly uniqueId = `core-context-menu-${CoreUtils.getUniqueId('CoreContextMenuComponent')}`;
  hideMenu = true;
  expanded = false;

  /** In order. An open menu draws this very list. */
  private items: CoreContextMenuItemComponent[] = [];
  private readonly itemsMovedToParent = new Set<CoreContextMenuItemComponent>();
  private parentContextMenu?: CoreContextMenuComponent;
  private mergedItemsHidden = false;
  private readonly updates = new Subject<void>();
  private readonly changeDetector = inject(ChangeDetectorRef);

  constructor() {
    CoreDirectivesRegistry.register(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, this);
    this.updates.pipe(auditTime(UPDATE_DELAY)).subscribe(() => this.update());
  }

  ngOnInit(): void {
    this.icon ||= 'ellipsis-vertical';
    this.ariaLabel ||= this.title || Translate.instant('core.displayoptions');
  }

  ngOnDestroy(): void {
    this.removeMergedItems();
    this.updates.complete();
  }

  addItem(item: CoreContextMenuItemComponent): void {
    if (this.parentContextMenu) {
      this.itemsMovedToParent.add(item);
      if (!this.mergedItemsHidden) this.parentContextMenu.addItem(item);
    } else if (!this.items.includes(item)) {
      this.items.push(item);
      this.itemsChanged();
    }
  }

  removeItem(item: CoreContextMenuItemComponent): void {
    if (this.parentContextMenu) {
      this.itemsMovedToParent.delete(item);
      this.parentContextMenu.removeItem(item);
      return;
    }
    const index = this.items.indexOf(item);
    if (index >= 0) this.items.splice(index, 1);
    this.itemsChanged();
  }

  /** Looks at the order and the visibility of the items again. */
  itemsChanged(): void {
    if (this.parentContextMenu) this.parentContextMenu.itemsChanged();
    else this.updates.next();
  }

  /** Hands all items to another menu, also those that are still to come. */
  mergeContextMenus(parent: CoreContextMenuComponent): void {
    this.parentContextMenu = parent;
    for (const item of this.items.splice(0)) this.addItem(item);
    this.updates.next(); // this menu has nothing to show any more
  }

  /** Takes this menu's items out of the menu that it was merged into. */
  removeMergedItems(): void {
    this.mergedItemsHidden = true;
    for (const item of this.itemsMovedToParent) this.parentContextMenu?.removeItem(item);
  }

  /** Puts them back. */
  restoreMergedItems(): void {
    this.mergedItemsHidden = false;
    for (const item of this.itemsMovedToParent) this.parentContextMenu?.addItem(item);
  }

  async showContextMenu(event: Event): Promise<void> {
    if (this.expanded) return;
    this.expanded = true;
    const { title, items, uniqueId: id } = this;
    try {
      const item = await CoreDomUtils.openPopover<CoreContextMenuItemComponent>({
        component: CoreContextMenuPopoverComponent,
        componentProps: { title, items },
        event,
        id,
        htmlAttributes: { 'aria-label': this.ariaLabel },
      });
      item?.onClosed.emit();
    } finally {
      this.expanded = false;
    }
  }

  private update(): void {
    this.hideMenu = this.items.every((item) => item.hidden);
    this.items.sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
    this.changeDetector.detectChanges();
  }
}

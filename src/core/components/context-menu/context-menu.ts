import { ChangeDetectorRef, Component, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { auditTime, Subject } from 'rxjs';
import type { CoreContextMenuItemComponent } from '@/core/components/context-menu-item/context-menu-item';
import { CoreContextMenuPopoverComponent } from '@/core/components/context-menu-popover/context-menu-popover';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/**
 * While a page is built, many entries are added and removed. They are only sorted after a pause of this length, in
 * milliseconds.
 */
const UPDATE_DELAY = 250;

/** A button that opens a menu with the entries declared inside it. It is hidden when there is no entry to show. */
@Component({
  selector: 'core-context-menu',
  templateUrl: './context-menu.html',
  styles: ':host { display: contents; }',
  standalone: false,
})
export class CoreContextMenuComponent implements OnInit, OnDestroy {
  @Input() icon = 'ellipsis-vertical';
  /** The title above the entries. */
  @Input() title?: string;
  /** The title when `title` isn't given. */
  @Input('aria-label') ariaLabel?: string;

  readonly uniqueId = `core-context-menu-${CoreUtils.getUniqueId('CoreContextMenuComponent')}`;
  hideMenu = true;
  expanded = false;

  /** The entries in their order. An open menu shows this list, and no copy. */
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

  /** Sorts the entries, and finds out which of them are visible. */
  itemsChanged(): void {
    if (this.parentContextMenu) this.parentContextMenu.itemsChanged();
    else this.updates.next();
  }

  /** Moves all entries to another menu, including those that are added later. */
  mergeContextMenus(parent: CoreContextMenuComponent): void {
    this.parentContextMenu = parent;
    for (const item of this.items.splice(0)) this.addItem(item);
    // this menu has no entries any more, so its button has to go
    this.updates.next();
  }

  /** Removes this menu's entries from the menu to which they were moved. */
  removeMergedItems(): void {
    this.mergedItemsHidden = true;
    for (const item of this.itemsMovedToParent) this.parentContextMenu?.removeItem(item);
  }

  /** Adds the removed entries to that menu again. */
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

import { type AfterViewInit, Component, ElementRef, inject, Input } from '@angular/core';
import type { CoreContextMenuItemComponent } from '@/core/components/context-menu-item/context-menu-item';
import { CoreConstants } from '@/core/constants';

/** The open context menu. */
@Component({
  selector: 'core-context-menu-popover',
  templateUrl: './context-menu-popover.html',
  styleUrl: './context-menu-popover.scss',
  standalone: false,
})
export class CoreContextMenuPopoverComponent implements AfterViewInit {
  @Input() title?: string;
  /** The same list that the menu has, and no copy, so that changes are shown at once. */
  @Input() items: CoreContextMenuItemComponent[] = [];

  readonly loadingIcon = CoreConstants.ICON_LOADING;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    // when the popover opens, it has the focus itself, so it also gets the arrow keys
    this.element.closest<HTMLElement>('ion-popover')?.addEventListener('keydown', (event) => this.moveFocus(event));
  }

  itemClicked(event: Event, item: CoreContextMenuItemComponent): void {
    if (item.iconAction === 'toggle' && !event.defaultPrevented) {
      event.preventDefault();
      event.stopPropagation();
      item.toggle = !item.toggle;
      item.toggleChange.emit(item.toggle);
    }

    if (item.action.observed) {
      // the entry has an action, so its link must not be followed
      event.preventDefault();
      event.stopPropagation();
      if (item.iconAction === this.loadingIcon) return;
      if (item.closeOnClick) this.closeMenu(item);
      item.action.emit(() => this.closeMenu(item));
    } else if (item.closeOnClick && (item.href || item.onClosed.observed)) {
      this.closeMenu(item);
    }
  }

  /** Closes the menu, and tells which entry has closed it. */
  closeMenu(item: CoreContextMenuItemComponent): void {
    void this.element.closest('ion-popover')?.dismiss(item);
  }

  /** Moves the focus through the entries with the arrow keys. */
  private moveFocus(event: KeyboardEvent): void {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;

    const rows = Array.from(this.element.querySelectorAll<HTMLElement>('button:not([hidden])'));
    const current = rows.findIndex((row) => row === document.activeElement);
    event.preventDefault();
    rows.at(current < 0 && step < 0 ? -1 : (current + step) % rows.length)?.focus();
  }
}

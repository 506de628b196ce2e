import { Component, EventEmitter, inject, Input, type OnChanges, type OnDestroy, type OnInit, Output, type SimpleChanges } from '@angular/core';
import { CoreContextMenuComponent } from '@/core/components/context-menu/context-menu';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreLogger } from '@/core/singletons/logger';

/** An action of the context menu around it. It shows nothing where it stands. */
@Component({ selector: 'core-context-menu-item', template: '', styles: ':host { display: none; }', standalone: false })
export class CoreContextMenuItemComponent implements OnInit, OnChanges, OnDestroy {
  /** The label. May hold HTML. */
  @Input() content?: string;
  /** Name of an icon, "spinner" while something goes on, or "toggle" for a switch. */
  @Input() iconAction?: string;
  /** Whether to strike the icon through. */
  @Input({ transform: isOn }) iconSlash = false;
  /** What screen readers say. The content when not given. */
  @Input() ariaAction?: string;
  /** Opens when there is no action. */
  @Input() href?: string;
  /** Whether the app may show what the link leads to. */
  @Input({ transform: isOn }) captureLink = false;
  @Input() autoLogin: boolean | string = true;
  @Input({ transform: isNotOff }) closeOnClick = true;
  /** Higher ones come first. */
  @Input() priority?: number;
  @Input() badge?: number | string;
  @Input() badgeClass?: string;
  /** Key of a text that screen readers say instead of the badge. */
  @Input() badgeA11yText?: string;
  @Input({ transform: isOn }) hidden = false;
  @Input({ transform: isNotOff }) showBrowserWarning = true;
  /** State of the switch. */
  @Input() toggle?: boolean = false;
  /** Without effect. Templates of sites may set it. */
  @Input() iconDescription?: string;

  /** Carries a function that closes the menu, for those that do not close it on click. */
  @Output() readonly action = new EventEmitter<() => void>();
  @Output() readonly onClosed = new EventEmitter<void>();
  @Output() readonly toggleChange = new EventEmitter<boolean>();

  hasAction = false;

  private readonly menu = inject(CoreContextMenuComponent);
  private destroyed = false;

  ngOnInit(): void {
    this.priority ||= 1;
    this.hasAction = this.action.observed;
    this.ariaAction ||= this.content;
    if (this.hasAction) this.href = '';
    this.captureLink &&= !!this.href;

    if (!this.destroyed) this.menu.addItem(this);
    if (this.iconDescription !== undefined) {
      CoreLogger.getInstance('CoreContextMenuItemComponent').warn('iconDescription Input is deprecated and should not be used');
    }
  }

  ngOnChanges({ hidden }: SimpleChanges): void {
    if (hidden && !hidden.firstChange) this.menu.itemsChanged();
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.menu.removeItem(this);
  }
}

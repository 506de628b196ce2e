import {
  Component,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { CoreContextMenuComponent } from '@/core/components/context-menu/context-menu';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreLogger } from '@/core/singletons/logger';

/** An entry of the context menu around it. The element itself shows nothing. */
@Component({ selector: 'core-context-menu-item', template: '', styles: ':host { display: none; }', standalone: false })
export class CoreContextMenuItemComponent implements OnInit, OnChanges, OnDestroy {
  /** The label. May hold HTML. */
  @Input() content?: string;
  /** Name of an icon; "spinner" while something is running, or "toggle" for a switch. */
  @Input() iconAction?: string;
  /** Whether the icon is crossed out. */
  @Input({ transform: isOn }) iconSlash = false;
  /** The label for screen readers; the content by default. */
  @Input() ariaAction?: string;
  /** A link that opens when no `action` is set. */
  @Input() href?: string;
  /** Whether the link may open a page of the app, if there is one for it. */
  @Input({ transform: isOn }) captureLink = false;
  @Input() autoLogin: boolean | string = true;
  @Input({ transform: isNotOff }) closeOnClick = true;
  /** Entries with a higher priority come first. */
  @Input() priority?: number;
  @Input() badge?: number | string;
  @Input() badgeClass?: string;
  /** Key of a text that screen readers read in place of the badge. */
  @Input() badgeA11yText?: string;
  @Input({ transform: isOn }) hidden = false;
  @Input({ transform: isNotOff }) showBrowserWarning = true;
  /** Whether the switch is on. */
  @Input() toggle?: boolean = false;
  /** Has no effect, but templates of site plugins may set it. */
  @Input() iconDescription?: string;

  /** Emits a function that closes the menu, for entries that don't close it when they are tapped. */
  @Output() readonly action = new EventEmitter<() => void>();
  @Output() readonly onClosed = new EventEmitter<void>();
  @Output() readonly toggleChange = new EventEmitter<boolean>();

  hasAction = false;

  private readonly menu = inject(CoreContextMenuComponent);
  private destroyed = false;

  ngOnInit(): void {
    this.priority ||= 1;
    this.hasAction = this.action.observed;
    if (this.hasAction) this.href = '';
    this.captureLink &&= !!this.href;

    if (!this.destroyed) this.menu.addItem(this);
    if (this.iconDescription !== undefined) {
      CoreLogger.getInstance('CoreContextMenuItemComponent').warn(
        'iconDescription Input is deprecated and should not be used',
      );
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

import {
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  TemplateRef,
} from '@angular/core';
import type { CoreTabInfo } from '@/core/classes/tabs-base';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { isNotOff } from '@/core/directives/flags';
import { CoreUtils } from '@/core/services/utils';

/** A tab in `core-tabs`. Its content is a template, which is created when the tab is first selected. */
@Component({
  selector: 'core-tab',
  template: '@if (shown && template) { <ng-container [ngTemplateOutlet]="template"></ng-container> }',
  styleUrl: './tab.scss',
  host: {
    role: 'tabpanel',
    '[id]': 'id',
    '[attr.aria-labelledby]': 'id + "-tab"',
    '[class.selected]': 'isSelected',
    '[attr.title]': 'null',
  },
  standalone: false,
})
export class CoreTabComponent implements CoreTabInfo, OnInit, OnDestroy {
  @Input() id = `core-tab-${CoreUtils.getUniqueId('CoreTabComponent')}`;
  @Input() title = '';
  @Input() icon?: string;
  @Input() badge?: number | string;
  @Input() badgeA11yText?: string;
  @Input() class?: string;
  /** Emits when the tab was selected. */
  @Output() readonly ionSelect = new EventEmitter<CoreTabComponent>();

  @ContentChild(TemplateRef) template?: TemplateRef<unknown>;
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  isSelected = false;
  /** Whether the content is created. True once the tab has been selected. */
  shown = false;
  private readonly tabs = inject(CoreTabsComponent);
  private isEnabled = true;

  @Input({ transform: isNotOff })
  set enabled(enabled: boolean) {
    if (enabled === this.isEnabled) return;
    this.isEnabled = enabled;
    this.tabs.tabVisibilityChanged();
  }

  get enabled(): boolean {
    return this.isEnabled;
  }

  ngOnInit(): void {
    this.tabs.addTab(this);
  }

  ngOnDestroy(): void {
    this.tabs.removeTab(this);
  }

  /** Shows the content. */
  selectTab(): void {
    this.shown = true;
    this.isSelected = true;
    this.ionSelect.emit(this);
  }

  /** Hides the content. */
  unselectTab(): void {
    this.isSelected = false;
  }
}

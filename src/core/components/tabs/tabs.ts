import { Component, ElementRef, Input, ViewChild } from '@angular/core';
import { CoreTabsBaseComponent } from '@/core/classes/tabs-base';
import { TABS_BAR_TEMPLATE } from '@/core/classes/tabs-base/bar-template';
import type { CoreTabComponent } from '@/core/components/tab/tab';

const TEMPLATE = `${TABS_BAR_TEMPLATE}<div class="core-tabs-content-container hide-header" #container><ng-content></ng-content></div>`;

/**
 * Tabs whose contents are parts of the same page:
 *
 *     <core-tabs [hideUntil]="loaded">
 *       <core-tab title="core.grades"><ng-template>…</ng-template></core-tab>
 *     </core-tabs>
 */
@Component({
  selector: 'core-tabs',
  template: TEMPLATE,
  styleUrls: ['../../classes/tabs-base/tabs-bar.scss', './tabs.scss'],
  standalone: false,
})
export class CoreTabsComponent extends CoreTabsBaseComponent<CoreTabComponent> {
  /** Has no effect, but templates of site plugins may set it. */
  @Input() parentScrollable?: unknown;

  tabs: CoreTabComponent[] = [];
  @ViewChild('container') private container?: ElementRef<HTMLElement>;

  override get tabsInBar(): CoreTabComponent[] {
    return this.tabs.filter(({ enabled }) => enabled);
  }

  override async ngAfterViewInit(): Promise<void> {
    this.sortTabs();
    await super.ngAfterViewInit();
  }

  /** To be called by a tab when it is created. */
  addTab(tab: CoreTabComponent): void {
    if (this.getTabIndex(tab.id) >= 0) return;
    this.tabs.push(tab);
    this.sortTabs();
    this.tabVisibilityChanged();
  }

  /** To be called by a tab when it is removed. */
  removeTab(tab: CoreTabComponent): void {
    this.tabs = this.tabs.filter(({ id }) => id !== tab.id);
    this.tabVisibilityChanged();
  }

  /** To be called by a tab when it was enabled or disabled. */
  tabVisibilityChanged(): void {
    // if the selected tab is disabled, another one is selected
    setTimeout(() => void (this.getSelected()?.enabled ? this.calculateSlides() : this.initialize()));
  }

  protected override async loadTab(tab: CoreTabComponent): Promise<boolean> {
    this.getSelected()?.unselectTab();
    tab.selectTab();
    return true;
  }

  /** Sorts the tabs by their order in the page, as a tab that is created later may come before others. */
  private sortTabs(): void {
    if (!this.container) return;
    const elements = Array.from(this.container.nativeElement.children);
    const selected = this.getSelected();
    this.tabs = this.tabs
      .filter((tab) => elements.includes(tab.element))
      .sort((first, second) => elements.indexOf(first.element) - elements.indexOf(second.element));
    if (selected) this.selectedIndex = this.tabs.indexOf(selected);
  }
}

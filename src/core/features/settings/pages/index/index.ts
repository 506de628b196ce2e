/*
 * Shows the list of settings sections beside the chosen one, by handing the sections and the split
 * view to a list manager that lives as long as the page.
 */
import { type AfterViewInit, Component, type OnDestroy, ViewChild } from '@angular/core';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { type CoreSettingsSection, CoreSettingsSectionsSource } from '../../classes/settings-sections-source';

/** The parts of the app's settings. */
@Component({ selector: 'page-core-settings-index', templateUrl: './index.html', standalone: false })
export class CoreSettingsIndexPage implements AfterViewInit, OnDestroy {
  readonly sections = new CoreListItemsManager<CoreSettingsSection>(
    CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreSettingsSectionsSource, []),
    CoreSettingsIndexPage,
  );

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  /**
   * Angular sets the split view only shortly before this hook, so the manager can't be started
   * earlier. The sections are loaded first, so that start finds them in place.
   */
  async ngAfterViewInit(): Promise<void> {
    await this.sections.load();
    await this.sections.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.sections.destroy();
  }
}

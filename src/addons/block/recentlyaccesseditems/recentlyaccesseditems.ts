/*
 * Shows the recently opened activities and opens the one that the user picks. A load calls
 * fetchContent, which asks the service for the items with the reading strategy of the watcher and
 * keeps them in items for the template. invalidateContent concerns the stored answer only and
 * leaves the shown items alone.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { openLink } from '../classes/open-link';
import { type AddonBlockRecentlyAccessedItem, AddonBlockRecentlyAccessedItems } from './services/recentlyaccesseditems';

const NAME = 'AddonBlockRecentlyAccessedItemsComponent';

/** The activities that the user has opened last. */
@Component({
  selector: 'addon-block-recentlyaccesseditems',
  templateUrl: './recentlyaccesseditems.html',
  styleUrls: ['../classes/strip.scss', './recentlyaccesseditems.scss'],
  standalone: false,
})
export class AddonBlockRecentlyAccessedItemsComponent extends CoreBlockBaseComponent {
  items: AddonBlockRecentlyAccessedItem[] = [];
  /**
   * Each instance asks for its own id, so two of these blocks on one page do not share a scroll
   * element.
   */
  readonly scrollElementId = `addon-block-recentlyaccesseditems-scroll-${CoreUtils.getUniqueId(`${NAME}-Scroll`)}`;
  override fetchContentDefaultError = 'Error getting recently accessed items data.';

  constructor() {
    super(NAME);
  }

  override async invalidateContent(): Promise<void> {
    await AddonBlockRecentlyAccessedItems.invalidateRecentItems();
  }

  /**
   * The address is passed on as the site sent it, so openLink gets a text in which "&" may still
   * be "&amp;".
   */
  async action(event: Event, { viewurl }: AddonBlockRecentlyAccessedItem): Promise<void> {
    await openLink(event, viewurl);
  }

  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    const readingStrategy = watcher.getReadingStrategy();
    // The assignment happens after the request has given its answer, so a failed load leaves the
    // earlier items in place.
    this.items = await watcher.watchRequest(
      AddonBlockRecentlyAccessedItems.getRecentItemsObservable({ readingStrategy }),
    );
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule],
  declarations: [AddonBlockRecentlyAccessedItemsComponent],
})
export class AddonBlockRecentlyAccessedItemsComponentsModule {}

/*
 * Presents the private files block as a mere title that links to the files page, so it has no
 * component of its own.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the private files of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockPrivateFilesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockPrivateFiles';
  override blockName = 'private_files';

  /**
   * The general title-only component gets its target from the three link fields: the page
   * "private", opened at the root "my", without a preference for the current tab.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_privatefiles.pluginname',
      class: 'addon-block-private-files',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'private',
      linkParams: { root: 'my' },
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockPrivateFilesHandler = makeSingletonProxy(AddonBlockPrivateFilesHandlerService);

import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockOnlyTitleComponent } from '@/core/features/block/components/only-title-block/only-title-block';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the private files of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockPrivateFilesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockPrivateFiles';
  override blockName = 'private_files';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_privatefiles.pluginname',
      class: 'addon-block-private-files',
      component: CoreBlockOnlyTitleComponent,
      link: 'private',
      linkParams: { root: 'my' },
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockPrivateFilesHandler = makeSingletonProxy(AddonBlockPrivateFilesHandlerService);

import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_FEATURE_NAME } from '../../constants';
import { openDatabase } from './open-database';

/** Handles links to the form for an existing or a new entry. */
@Injectable({ providedIn: 'root' })
export class AddonModDataEditLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModDataEditLinkHandler';
  override featureName = ADDON_MOD_DATA_FEATURE_NAME;
  override pattern = /\/mod\/data\/edit\.php.*([?&](d|rid)=\d+)/;

  override getActions(
    _siteIds: string[],
    _url: string,
    { d, rid }: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    return [{ action: (siteId) => openDatabase(d, rid ? `edit/${rid}` : 'edit', {}, siteId) }];
  }

  override isEnabled(_siteId: string, _url: string, { d }: Partial<CoreContentLinksParams>): boolean {
    return d !== undefined;
  }
}

export const AddonModDataEditLinkHandler = makeSingletonProxy(AddonModDataEditLinkHandlerService);

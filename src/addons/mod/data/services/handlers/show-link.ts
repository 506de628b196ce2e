/*
 * Turns links to the view page of a database into an action that opens it at an entry or at a list
 * position, after isEnabled has checked that the parameters suffice.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_FEATURE_NAME } from '../../constants';
import { openDatabase } from './open-database';

/** Handles links to an entry or to a position in the list of entries. */
@Injectable({ providedIn: 'root' })
export class AddonModDataShowLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModDataShowLinkHandler';
  override featureName = ADDON_MOD_DATA_FEATURE_NAME;
  override pattern = /\/mod\/data\/view\.php.*([?&](d|rid|page|group|mode)=\d+)/;
  override priority = 50;

  override getActions(
    _siteIds: string[],
    _url: string,
    { d, rid, group, page, mode }: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    // A missing group gives NaN, which is falsy like 0, so the spread below adds no group in
    // either case. A missing page becomes offset 0.
    const groupId = parseInt(group ?? '', 10);
    const offset = parseInt(page ?? '', 10) || 0;
    return [
      {
        // The offset only counts in single mode: "d=5&mode=single&page=3" opens database 5 with
        // entry "0" and offset 3.
        action: (siteId) =>
          openDatabase(
            d,
            rid || '0',
            { ...(groupId && { group: groupId }), ...(mode === 'single' && { offset }) },
            siteId,
          ),
      },
    ];
  }

  override isEnabled(_siteId: string, _url: string, { d, rid, mode }: Partial<CoreContentLinksParams>): boolean {
    // The pattern also matches links with only a group or a page, so those are turned down here.
    return d !== undefined && (mode === 'single' || rid !== undefined);
  }
}

export const AddonModDataShowLinkHandler = makeSingletonProxy(AddonModDataShowLinkHandlerService);

import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRIES_PER_PAGE, ADDON_MOD_DATA_ENTRY_CHANGED } from '../constants';
import * as cacheKeys from './data/cache-keys';
import { AddonModDataInvalidation } from './data/invalidation';
import { AddonModDataReads, formatEntryContents } from './data/reads';
import { AddonModDataWrites } from './data/writes';

export type * from '../types';

/** Reads and changes databases and their entries on the site. The files in `data/` contain the code. */
@Injectable({ providedIn: 'root' })
export class AddonModDataProvider extends joinParts(() => [
  AddonModDataReads,
  AddonModDataWrites,
  AddonModDataInvalidation,
  cacheKeys,
]) {
  static readonly COMPONENT = ADDON_MOD_DATA_COMPONENT;
  static readonly PER_PAGE = ADDON_MOD_DATA_ENTRIES_PER_PAGE;
  static readonly ENTRY_CHANGED = ADDON_MOD_DATA_ENTRY_CHANGED;

  readonly formatEntryContents = formatEntryContents;
}

export const AddonModData = makeSingletonProxy(AddonModDataProvider);

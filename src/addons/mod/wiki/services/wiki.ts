import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_WIKI_COMPONENT,
  ADDON_MOD_WIKI_PAGE_CREATED_EVENT,
  ADDON_MOD_WIKI_RENEW_LOCK_TIME,
} from '../constants';
import * as cacheKeys from './wiki/cache-keys';
import { AddonModWikiInvalidation } from './wiki/invalidation';
import { AddonModWikiReads } from './wiki/reads';
import { AddonModWikiSharedState } from './wiki/shared-state';
import { AddonModWikiWrites } from './wiki/writes';

export type * from '../types';

/** Wikis and their pages: what the site knows, and what it is told. The parts in `wiki/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiProvider extends joinParts(() => [
  AddonModWikiReads,
  AddonModWikiWrites,
  AddonModWikiInvalidation,
  AddonModWikiSharedState,
  cacheKeys,
]) {
  static readonly COMPONENT = ADDON_MOD_WIKI_COMPONENT;
  static readonly PAGE_CREATED_EVENT = ADDON_MOD_WIKI_PAGE_CREATED_EVENT;
  static readonly RENEW_LOCK_TIME = ADDON_MOD_WIKI_RENEW_LOCK_TIME;

  /** Sorts in place, upper case first. */
  sortPagesByTitle<T extends { title: string }>(pages: T[], desc = false): T[] {
    const sign = desc ? -1 : 1;
    return pages.sort((a, b) => (a.title === b.title ? 0 : a.title > b.title ? sign : -sign));
  }
}

export const AddonModWiki = makeSingletonProxy(AddonModWikiProvider);

import { inject, Injectable } from '@angular/core';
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
export class AddonModWikiProvider {
  static readonly COMPONENT = ADDON_MOD_WIKI_COMPONENT;
  static readonly PAGE_CREATED_EVENT = ADDON_MOD_WIKI_PAGE_CREATED_EVENT;
  static readonly RENEW_LOCK_TIME = ADDON_MOD_WIKI_RENEW_LOCK_TIME;

  private readonly reads = inject(AddonModWikiReads);
  private readonly writes = inject(AddonModWikiWrites);
  private readonly invalidation = inject(AddonModWikiInvalidation);
  private readonly state = inject(AddonModWikiSharedState);

  // What the site knows.
  readonly getWiki = this.reads.getWiki.bind(this.reads);
  readonly getWikiById = this.reads.getWikiById.bind(this.reads);
  readonly getWikiByField = this.reads.getWikiByField.bind(this.reads);
  readonly getSubwikis = this.reads.getSubwikis.bind(this.reads);
  readonly getSubwikiPages = this.reads.getSubwikiPages.bind(this.reads);
  readonly getSubwikiFiles = this.reads.getSubwikiFiles.bind(this.reads);
  readonly getPageContents = this.reads.getPageContents.bind(this.reads);
  readonly getWikiPageList = this.reads.getWikiPageList.bind(this.reads);
  readonly getWikiFileList = this.reads.getWikiFileList.bind(this.reads);
  readonly isTitleUsed = this.reads.isTitleUsed.bind(this.reads);
  readonly wikiHasSubwiki = this.reads.wikiHasSubwiki.bind(this.reads);

  // What the site is told.
  readonly getPageForEditing = this.writes.getPageForEditing.bind(this.writes);
  readonly editPage = this.writes.editPage.bind(this.writes);
  readonly newPage = this.writes.newPage.bind(this.writes);
  readonly newPageOnline = this.writes.newPageOnline.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);
  readonly logPageView = this.writes.logPageView.bind(this.writes);

  // What is to be read from the site again.
  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateWikiData = this.invalidation.invalidateWikiData.bind(this.invalidation);
  readonly invalidateLists = this.invalidation.invalidateLists.bind(this.invalidation);
  readonly invalidateSubwikis = this.invalidation.invalidateSubwikis.bind(this.invalidation);
  readonly invalidateSubwikiPages = this.invalidation.invalidateSubwikiPages.bind(this.invalidation);
  readonly invalidateSubwikiFiles = this.invalidation.invalidateSubwikiFiles.bind(this.invalidation);
  readonly invalidatePage = this.invalidation.invalidatePage.bind(this.invalidation);

  // What screens leave to one another.
  readonly setSubwikiList = this.state.setSubwikiList.bind(this.state);
  readonly getSubwikiList = this.state.getSubwikiList.bind(this.state);
  readonly clearSubwikiList = this.state.clearSubwikiList.bind(this.state);
  readonly wikiPageOpened = this.state.wikiPageOpened.bind(this.state);
  readonly wikiPageClosed = this.state.wikiPageClosed.bind(this.state);
  readonly getFirstWikiPageOpened = this.state.getFirstWikiPageOpened.bind(this.state);
  readonly getWikiAt = this.state.getWikiAt.bind(this.state);
  readonly setEditedPageData = this.state.setEditedPageData.bind(this.state);
  readonly consumeEditedPageData = this.state.consumeEditedPageData.bind(this.state);

  // Names of stored answers.
  readonly getWikiDataCacheKey = cacheKeys.getWikiDataCacheKey;
  readonly getSubwikisCacheKey = cacheKeys.getSubwikisCacheKey;
  readonly getSubwikiPagesCacheKey = cacheKeys.getSubwikiPagesCacheKey;
  readonly getSubwikiPagesCacheKeyPrefix = cacheKeys.getSubwikiPagesCacheKeyPrefix;
  readonly getSubwikiFilesCacheKey = cacheKeys.getSubwikiFilesCacheKey;
  readonly getSubwikiFilesCacheKeyPrefix = cacheKeys.getSubwikiFilesCacheKeyPrefix;
  readonly getPageContentsCacheKey = cacheKeys.getPageContentsCacheKey;

  /** Sorts in place, upper case first. */
  sortPagesByTitle<T extends { title: string }>(pages: T[], desc = false): T[] {
    const sign = desc ? -1 : 1;
    return pages.sort((a, b) => (a.title === b.title ? 0 : a.title > b.title ? sign : -sign));
  }
}

export const AddonModWiki = makeSingletonProxy(AddonModWikiProvider);

/*
 * Reads wikis, subwikis, pages and files from a site, each answer stored under a key from
 * `cache-keys`. A wiki is picked out of the answer for its whole course, while lists are asked for
 * by wiki, group and user. The reads for all subwikis first get the subwikis and then run one list
 * read for each. Titles of pages are decoded on the way out, so callers compare and send plain
 * text.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_WIKI_COMPONENT } from '../../constants';
import type {
  AddonModWikiPageContents,
  AddonModWikiReadOptions,
  AddonModWikiSubwiki,
  AddonModWikiSubwikiPage,
  AddonModWikiWiki,
} from '../../types';
import * as cacheKeys from './cache-keys';

/**
 * A missing or zero `groupId` is sent as -1, and a missing `userId` as 0.
 */
export interface AddonModWikiSubwikiOptions extends AddonModWikiReadOptions {
  groupId?: number;
  userId?: number;
}

export interface AddonModWikiPagesOptions extends AddonModWikiSubwikiOptions {
  sortBy?: string;
  sortDirection?: string;
  includeContent?: boolean;
}

/**
 * The wikis of a course and their subwikis use RARELY; lists of pages and files, and the texts of
 * pages, use SOMETIMES.
 */
const { RARELY, SOMETIMES } = CoreSiteUpdateFrequency;

/** The site answers titles as HTML. They are looked for, and sent, as they were typed. */
const withPlainTitle = <T extends { title: string }>(page: T): T => ({
  ...page,
  title: CoreTextUtils.decodeHTML(page.title),
});

/** What the site tells of wikis. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiReads {
  /** @param cmId Id of the course module. */
  getWiki(courseId: number, cmId: number, options?: AddonModWikiReadOptions): Promise<AddonModWikiWiki> {
    return this.getWikiByField(courseId, 'coursemodule', cmId, options);
  }

  getWikiById(courseId: number, wikiId: number, options?: AddonModWikiReadOptions): Promise<AddonModWikiWiki> {
    return this.getWikiByField(courseId, 'id', wikiId, options);
  }

  /**
   * One answer holds all wikis of the course, so lookups by module and by id share it. It belongs
   * to no single module, which is why only the reading strategy is passed on and no `cmId`.
   */
  async getWikiByField(
    courseId: number,
    field: keyof AddonModWikiWiki,
    value: number | string,
    { readingStrategy, siteId }: AddonModWikiReadOptions = {},
  ): Promise<AddonModWikiWiki> {
    const site = await CoreSites.getSite(siteId);
    const { wikis } = await site.read<{ wikis: AddonModWikiWiki[] }>(
      'mod_wiki_get_wikis_by_courses',
      { courseids: [courseId] },
      preSetsFor(cacheKeys.getWikiDataCacheKey(courseId), RARELY, { readingStrategy }),
    );
    // Both sides are compared as text, so 12 finds "12". The first match wins, and none at all
    // rejects with an error.
    const wiki = wikis.find((candidate) => String(candidate[field]) === String(value));
    if (!wiki) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return wiki;
  }

  async getSubwikis(wikiId: number, options: AddonModWikiReadOptions = {}): Promise<AddonModWikiSubwiki[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { subwikis } = await site.read<{ subwikis: AddonModWikiSubwiki[] }>(
      'mod_wiki_get_subwikis',
      { wikiid: wikiId },
      preSetsFor(cacheKeys.getSubwikisCacheKey(wikiId), RARELY, options),
    );
    return subwikis.map((subwiki) => ({ ...subwiki, groupid: Number(subwiki.groupid) })); // some sites send it as text
  }

  async getSubwikiPages(wikiId: number, options: AddonModWikiPagesOptions = {}): Promise<AddonModWikiSubwikiPage[]> {
    const { sortBy = 'title', sortDirection = 'ASC', includeContent, siteId } = options;
    // The same normalised ids go into the request and into the key. `newPageOnline` builds this
    // key as well to add a page to the stored list, so a change to these defaults has to be made
    // there too.
    const params = subwikiParams(wikiId, options);
    const site = await CoreSites.getSite(siteId);
    const { pages } = await site.read<{ pages: AddonModWikiSubwikiPage[] }>(
      'mod_wiki_get_subwiki_pages',
      { ...params, options: { sortby: sortBy, sortdirection: sortDirection, includecontent: includeContent ? 1 : 0 } },
      preSetsFor(cacheKeys.getSubwikiPagesCacheKey(wikiId, params.groupid, params.userid), SOMETIMES, options),
    );
    return pages.map(withPlainTitle);
  }

  async getSubwikiFiles(wikiId: number, options: AddonModWikiSubwikiOptions = {}): Promise<CoreWSExternalFile[]> {
    const params = subwikiParams(wikiId, options);
    const site = await CoreSites.getSite(options.siteId);
    const { files } = await site.read<{ files: CoreWSExternalFile[] }>(
      'mod_wiki_get_subwiki_files',
      params,
      preSetsFor(cacheKeys.getSubwikiFilesCacheKey(wikiId, params.groupid, params.userid), SOMETIMES, options),
    );
    return files;
  }

  /**
   * The key needs nothing but the id of the page. `editPage` changes the answer stored under it,
   * and `newPageOnline` stores one there for a new page.
   */
  async getPageContents(pageId: number, options: AddonModWikiReadOptions = {}): Promise<AddonModWikiPageContents> {
    const site = await CoreSites.getSite(options.siteId);
    const { page } = await site.read<{ page: AddonModWikiPageContents }>(
      'mod_wiki_get_page_contents',
      { pageid: pageId },
      { ...preSetsFor(cacheKeys.getPageContentsCacheKey(pageId), SOMETIMES, options), getCacheUsingCacheKey: true },
    );
    return withPlainTitle(page);
  }

  /** The pages of all subwikis, in no order. */
  getWikiPageList(wiki: AddonModWikiWiki, options?: AddonModWikiReadOptions): Promise<AddonModWikiSubwikiPage[]> {
    return this.getOfAllSubwikis(wiki, options, (subwiki) => this.getSubwikiPages(wiki.id, subwiki));
  }

  /** The files of all subwikis, in no order. */
  getWikiFileList(wiki: AddonModWikiWiki, options?: AddonModWikiReadOptions): Promise<CoreWSExternalFile[]> {
    return this.getOfAllSubwikis(wiki, options, (subwiki) => this.getSubwikiFiles(wiki.id, subwiki));
  }

  /** Whether the site knows a page with exactly this title. Never rejects. */
  async isTitleUsed(
    wikiId: number,
    subwikiId: number,
    title: string,
    options?: AddonModWikiReadOptions,
  ): Promise<boolean> {
    try {
      // The id may arrive as text at run time, for instance from a path, hence the conversion
      // before the strict comparison.
      const subwiki = (await this.getSubwikis(wikiId, options)).find(({ id }) => id === Number(subwikiId));
      if (!subwiki) return false;
      const pages = await this.getSubwikiPages(wikiId, {
        ...options,
        groupId: subwiki.groupid,
        userId: subwiki.userid,
      });
      // Titles are decoded by now, so a typed "A & B" matches a page that the site answered as "A
      // &amp; B". Upper and lower case count as different.
      return pages.some((page) => page.title === title);
    } catch {
      // A failed read looks the same as a free title, so false doesn't prove that the title is
      // free.
      return false;
    }
  }

  /** Never rejects. */
  async wikiHasSubwiki(wikiId: number, subwikiId: number, options?: AddonModWikiReadOptions): Promise<boolean> {
    try {
      return (await this.getSubwikis(wikiId, options)).some(({ id }) => id === Number(subwikiId));
    } catch {
      return false;
    }
  }

  /**
   * Runs one read for each subwiki at once and joins the results in the order of the subwikis. No
   * subwikis give an empty list, and a single failed read rejects the whole.
   */
  private async getOfAllSubwikis<T>(
    { id, coursemodule: cmId }: AddonModWikiWiki,
    options: AddonModWikiReadOptions = {},
    read: (subwiki: AddonModWikiSubwikiOptions) => Promise<T[]>,
  ): Promise<T[]> {
    // The site is settled once, so that all the reads ask the same one even if the current site
    // changes meanwhile. The module id of the wiki replaces any in the options.
    const all = { ...options, cmId, siteId: options.siteId ?? CoreSites.getCurrentSiteId() };
    const subwikis = await this.getSubwikis(id, all);
    return (
      await Promise.all(subwikis.map(({ groupid, userid }) => read({ ...all, groupId: groupid, userId: userid })))
    ).flat();
  }
}

/** The site takes -1 for no group. */
const subwikiParams = (wikiId: number, { groupId, userId }: AddonModWikiSubwikiOptions) => ({
  wikiid: wikiId,
  groupid: groupId || -1,
  userid: userId || 0,
});

/**
 * The settings of the reading strategy are spread last, so they win over those above where both
 * set the same one.
 */
const preSetsFor = (
  cacheKey: string,
  updateFrequency: CoreSiteUpdateFrequency,
  { cmId, readingStrategy }: AddonModWikiReadOptions,
): CoreSiteWSPreSets => ({
  cacheKey,
  updateFrequency,
  component: ADDON_MOD_WIKI_COMPONENT,
  componentId: cmId,
  typeExpected: 'record',
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});

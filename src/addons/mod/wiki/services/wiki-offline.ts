/*
 * Stores new wiki pages in a table of the site's database, one row for each combination of a title
 * and four ids: subwiki, wiki, user and group. Methods that take these ids pass them through
 * getIds, so that a page is found again however its missing ids were given. A row is built by
 * toNewPageRow, stored by saveNewPage, marked by noteSent when its text is about to be sent, and
 * read or deleted under the same key.
 */
import { Injectable } from '@angular/core';
import { noteSent, type Sent } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModWikiSubwiki } from '../types';
import { ADDON_MOD_WIKI_NEW_PAGES_TABLE, type AddonModWikiStoredPage } from './database';

type Ids = Pick<AddonModWikiStoredPage, 'subwikiid' | 'wikiid' | 'userid' | 'groupid'>;
type Id = number | string | null | undefined;

/** Keeps new pages until the site has them. Ids that are missing or negative count as 0. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiOfflineProvider {
  /** Takes the place of a page with that title in the same subwiki. */
  async toNewPageRow(
    title: string,
    content: string,
    subwikiId?: Id,
    wikiId?: Id,
    userId?: Id,
    groupId?: Id,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModWikiStoredPage>> {
    const site = await CoreSites.getSite(siteId);
    const now = Date.now();
    const key = { ...this.getIds(subwikiId, wikiId, userId, groupId), title };
    // Looked up for its note of what was sent. A new text must not wipe that note, or it would be
    // forgotten that an earlier text may have reached the site.
    const [replaced] = await site.getDb().getRecords<AddonModWikiStoredPage>(ADDON_MOD_WIKI_NEW_PAGES_TABLE, key);
    const page: AddonModWikiStoredPage = {
      ...key,
      cachedcontent: content,
      contentformat: 'html',
      timecreated: now,
      timemodified: now,
      caneditpage: 1,
      sent: replaced?.sent ?? null,
    };
    return toWaitingRow(site, ADDON_MOD_WIKI_NEW_PAGES_TABLE, page);
  }

  /**
   * The row is only built by toNewPageRow; storeRows is what writes it.
   */
  async saveNewPage(...page: Parameters<AddonModWikiOfflineProvider['toNewPageRow']>): Promise<void> {
    await storeRows([await this.toNewPageRow(...page)]);
  }

  /** Remembers which text of a page is sent: if nobody answers, the site may have it all the same. */
  async noteSent(
    title: string,
    sent: Sent<string>,
    siteId: string,
    subwikiId?: Id,
    wikiId?: Id,
    userId?: Id,
    groupId?: Id,
  ): Promise<void> {
    const key = { ...this.getIds(subwikiId, wikiId, userId, groupId), title };
    await noteSent({ siteId, table: ADDON_MOD_WIKI_NEW_PAGES_TABLE, key }, sent);
  }

  /** Rejects when there is none. */
  async getNewPage(
    title: string,
    subwikiId?: Id,
    wikiId?: Id,
    userId?: Id,
    groupId?: Id,
    siteId?: string,
  ): Promise<AddonModWikiStoredPage> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(ADDON_MOD_WIKI_NEW_PAGES_TABLE, { ...this.getIds(subwikiId, wikiId, userId, groupId), title });
  }

  /**
   * Title and ids make up the whole primary key, so at most one page goes.
   */
  async deleteNewPage(
    title: string,
    subwikiId?: Id,
    wikiId?: Id,
    userId?: Id,
    groupId?: Id,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE, {
      ...this.getIds(subwikiId, wikiId, userId, groupId),
      title,
    });
  }

  /**
   * All four ids have to agree, and 0 is no wildcard: a page stored with subwikiid 0 isn't found
   * under 12, even if the site has since given the subwiki that id.
   */
  async getSubwikiNewPages(
    subwikiId?: Id,
    wikiId?: Id,
    userId?: Id,
    groupId?: Id,
    siteId?: string,
  ): Promise<AddonModWikiStoredPage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE, { ...this.getIds(subwikiId, wikiId, userId, groupId) });
  }

  /**
   * Those of some subwikis. Few pages wait, but a wiki may have one subwiki for each person: so all are read at once.
   */
  async getSubwikisNewPages(
    subwikis: Pick<AddonModWikiSubwiki, 'id' | 'wikiid' | 'userid' | 'groupid'>[],
    siteId?: string,
  ): Promise<AddonModWikiStoredPage[]> {
    // The separator keeps ids apart: 1 and 23 give 1:23, while 12 and 3 give 12:3.
    const keyOf = ({ subwikiid, wikiid, userid, groupid }: Ids): string =>
      [subwikiid, wikiid, userid, groupid].join(':');
    // These ids are converted like the stored ones, or a userid of -1 would not match the 0 in the
    // table.
    const keys = new Set(
      subwikis.map(({ id, wikiid, userid, groupid }) => keyOf(this.getIds(id, wikiid, userid, groupid))),
    );
    return (await this.getAllNewPages(siteId)).filter((page) => keys.has(keyOf(page)));
  }

  async getAllNewPages(siteId?: string): Promise<AddonModWikiStoredPage[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE);
  }

  /** Never rejects. */
  async subwikisHaveOfflineData(subwikis: AddonModWikiSubwiki[], siteId?: string): Promise<boolean> {
    // A database that can't be read counts as no data; the await keeps that failure inside the
    // try.
    try {
      return (await this.getSubwikisNewPages(subwikis, siteId)).length > 0;
    } catch {
      return false;
    }
  }

  /** 0 for whatever is no number above 0. */
  convertToPositiveNumber(value: Id): number {
    // '7' becomes 7, while null, -1 and 'abc' become 0, as a comparison with NaN is false too.
    const id = Number(value);
    return id > 0 ? id : 0;
  }

  /**
   * The order of the array has to match the names on its left: undefined, 7, -1 and '3' give
   * subwikiid 0, wikiid 7, userid 0 and groupid 3.
   */
  private getIds(subwikiId: Id, wikiId: Id, userId: Id, groupId: Id): Ids {
    const [subwikiid, wikiid, userid, groupid] = [subwikiId, wikiId, userId, groupId].map((id) =>
      this.convertToPositiveNumber(id),
    );
    return { subwikiid, wikiid, userid, groupid };
  }
}

export const AddonModWikiOffline = makeSingletonProxy(AddonModWikiOfflineProvider);

import { Injectable } from '@angular/core';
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
  async saveNewPage(title: string, content: string, subwikiId?: Id, wikiId?: Id, userId?: Id, groupId?: Id, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const now = Date.now();
    const page: AddonModWikiStoredPage = {
      title, cachedcontent: content, ...this.getIds(subwikiId, wikiId, userId, groupId),
      contentformat: 'html', timecreated: now, timemodified: now, caneditpage: 1,
    };
    await db.insertRecord(ADDON_MOD_WIKI_NEW_PAGES_TABLE, page);
  }

  /** Rejects when there is none. */
  async getNewPage(title: string, subwikiId?: Id, wikiId?: Id, userId?: Id, groupId?: Id, siteId?: string): Promise<AddonModWikiStoredPage> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(ADDON_MOD_WIKI_NEW_PAGES_TABLE, { ...this.getIds(subwikiId, wikiId, userId, groupId), title });
  }

  async deleteNewPage(title: string, subwikiId?: Id, wikiId?: Id, userId?: Id, groupId?: Id, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE, { ...this.getIds(subwikiId, wikiId, userId, groupId), title });
  }

  async getSubwikiNewPages(subwikiId?: Id, wikiId?: Id, userId?: Id, groupId?: Id, siteId?: string): Promise<AddonModWikiStoredPage[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE, { ...this.getIds(subwikiId, wikiId, userId, groupId) });
  }

  /** Those of some subwikis. Few pages wait, but a wiki may have one subwiki for each person: so all are read at once. */
  async getSubwikisNewPages(
    subwikis: Pick<AddonModWikiSubwiki, 'id' | 'wikiid' | 'userid' | 'groupid'>[], siteId?: string,
  ): Promise<AddonModWikiStoredPage[]> {
    const keyOf = ({ subwikiid, wikiid, userid, groupid }: Ids): string => [subwikiid, wikiid, userid, groupid].join(':');
    const keys = new Set(subwikis.map(({ id, wikiid, userid, groupid }) => keyOf(this.getIds(id, wikiid, userid, groupid))));
    return (await this.getAllNewPages(siteId)).filter((page) => keys.has(keyOf(page)));
  }

  async getAllNewPages(siteId?: string): Promise<AddonModWikiStoredPage[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(ADDON_MOD_WIKI_NEW_PAGES_TABLE);
  }

  /** Never rejects. */
  async subwikisHaveOfflineData(subwikis: AddonModWikiSubwiki[], siteId?: string): Promise<boolean> {
    try {
      return (await this.getSubwikisNewPages(subwikis, siteId)).length > 0;
    } catch {
      return false;
    }
  }

  /** 0 for whatever is no number above 0. */
  convertToPositiveNumber(value: Id): number {
    const id = Number(value);
    return id > 0 ? id : 0;
  }

  private getIds(subwikiId: Id, wikiId: Id, userId: Id, groupId: Id): Ids {
    const [subwikiid, wikiid, userid, groupid] = [subwikiId, wikiId, userId, groupId].map((id) => this.convertToPositiveNumber(id));
    return { subwikiid, wikiid, userid, groupid };
  }
}

export const AddonModWikiOffline = makeSingletonProxy(AddonModWikiOfflineProvider);

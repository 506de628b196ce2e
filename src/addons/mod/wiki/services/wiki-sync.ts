import { Injectable } from '@angular/core';
import { beginSending } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreGroups } from '@/core/services/groups';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type AddonModWikiTakenTitle, findTakenTitle } from '../classes/taken-title';
import {
  ADDON_MOD_WIKI_AUTO_SYNCED,
  ADDON_MOD_WIKI_COMPONENT,
  ADDON_MOD_WIKI_MANUAL_SYNCED,
  ADDON_MOD_WIKI_SYNC_INTERVAL,
  type AddonModWikiSyncedPages,
} from '../constants';
import { ADDON_MOD_WIKI_NEW_PAGES_TABLE, type AddonModWikiStoredPage } from './database';
import { AddonModWiki } from './wiki';
import { AddonModWikiOffline } from './wiki-offline';

export interface AddonModWikiSyncSubwikiResult extends AddonModWikiSyncedPages {
  warnings: string[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

export interface AddonModWikiSyncWikiResult {
  warnings: string[];
  updated: boolean;
  /** What has changed, by the id of the subwiki. */
  subwikis: Record<number, AddonModWikiSyncedPages | undefined>;
  siteId: string;
}

const PAGES: CoreCourseActivityTable<AddonModWikiStoredPage> = {
  table: ADDON_MOD_WIKI_NEW_PAGES_TABLE,
  idColumn: 'wikiid',
  getTexts: ({ title, cachedcontent }) => [title, cachedcontent],
};

/** Sends new pages that wait on the device, one subwiki at a time. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModWikiSyncSubwikiResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_WIKI_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_WIKI_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_WIKI_SYNC_INTERVAL;
  protected override componentTranslatableString = 'wiki';
  protected override readonly tables = [PAGES];

  constructor() {
    super('AddonModWikiSyncProvider');
  }

  /** Names a subwiki for syncs and blocks, whether the site has it or not. */
  getSubwikiBlockId(subwikiId?: number, wikiId?: number, userId?: number, groupId?: number): string {
    const [subwiki, ...others] = [subwikiId, wikiId, userId, groupId].map((id) =>
      AddonModWikiOffline.convertToPositiveNumber(id),
    );
    return subwiki ? String(subwiki) : others.join(':');
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  async syncAllWikis(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all wikis', (id) => this.syncWikisOfSite(force, id), siteId);
  }

  async syncSubwikiIfNeeded(
    subwikiId: number,
    wikiId: number,
    userId: number,
    groupId: number,
    siteId?: string,
  ): Promise<AddonModWikiSyncSubwikiResult | undefined> {
    const isNeeded = await this.isSyncNeeded(this.getSubwikiBlockId(subwikiId, wikiId, userId, groupId), siteId);
    return isNeeded ? this.syncSubwiki(subwikiId, wikiId, userId, groupId, siteId) : undefined;
  }

  async syncSubwiki(
    subwikiId: number,
    wikiId: number,
    userId: number,
    groupId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModWikiSyncSubwikiResult> {
    const syncId = this.getSubwikiBlockId(subwikiId, wikiId, userId, groupId);
    return this.startSync(
      syncId,
      siteId,
      async () => {
        const result: AddonModWikiSyncSubwikiResult = { warnings: [], updated: false, created: [], discarded: [] };
        const pages = await AddonModWikiOffline.getSubwikiNewPages(subwikiId, wikiId, userId, groupId, siteId).catch(
          () => [],
        );
        if (pages.length && !CoreNetwork.isOnline()) throw new CoreNetworkError();
        try {
          await this.waitForChanges(
            syncId,
            result,
            pages.map((page) => this.sendPage(page, result, siteId)),
            siteId,
          );
        } finally {
          // Also after a failure: the pages that were sent before it are no longer stored as waiting, so the lists have
          // to be read from the site to show them.
          if (result.updated) await CoreUtils.ignoreErrors(this.invalidateWiki(wikiId, result, siteId));
        }
        await CoreUtils.ignoreErrors(this.setSyncTime(syncId, siteId));
        return result;
      },
      ADDON_MOD_WIKI_COMPONENT,
    );
  }

  async syncWiki(
    wikiId: number,
    courseId?: number,
    cmId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModWikiSyncWikiResult> {
    const result: AddonModWikiSyncWikiResult = { warnings: [], updated: false, subwikis: {}, siteId };
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_WIKI_COMPONENT, wikiId, siteId));

    // Only subwikis with waiting pages are synced. There may be one subwiki for each person, and most have none.
    const waiting = await AddonModWikiOffline.getAllNewPages(siteId);
    const ids = new Set(waiting.map((page) => this.getBlockIdOf(page)));
    const subwikis = (await AddonModWiki.getSubwikis(wikiId, { cmId, siteId }))
      // pages from before the site had the subwiki are stored with the id 0
      .flatMap((subwiki) => (subwiki.id > 0 ? [subwiki, { ...subwiki, id: 0 }] : [subwiki]))
      .filter(({ id, wikiid, userid, groupid }) => ids.has(this.getSubwikiBlockId(id, wikiid, userid, groupid)));
    try {
      await CoreUtils.allPromises(
        subwikis.map(async ({ id, wikiid, userid, groupid }) => {
          const { updated, warnings, created, discarded } = await this.syncSubwiki(id, wikiid, userid, groupid, siteId);
          if (!updated) return;
          result.updated = true;
          result.warnings.push(...warnings);
          result.subwikis[id] = { created, discarded };
        }),
      );
    } finally {
      if (result.updated) {
        await CoreUtils.allPromisesIgnoringErrors([
          courseId && AddonModWiki.invalidateWikiData(courseId, siteId),
          cmId && CoreGroups.invalidateActivityGroupInfo(cmId, undefined, siteId),
        ]);
      }
    }
    return result;
  }

  private async syncWikisOfSite(force: boolean, siteId: string): Promise<void> {
    const pages = await AddonModWikiOffline.getAllNewPages(siteId);
    const subwikis = new Map(pages.map((page) => [this.getBlockIdOf(page), page]));
    await CoreUtils.allPromises(
      [...subwikis.values()].map(async ({ subwikiid: subwikiId, wikiid: wikiId, userid: userId, groupid: groupId }) => {
        const ids = [subwikiId, wikiId, userId, groupId, siteId] as const;
        const result = await this.syncUnlessDeleted(wikiId, siteId, () =>
          force ? this.syncSubwiki(...ids) : this.syncSubwikiIfNeeded(...ids),
        );
        if (!result?.updated) return;
        const { created, discarded, warnings } = result;
        // the subwiki shows them when it is opened
        await this.keepSyncWarnings(this.getSubwikiBlockId(subwikiId, wikiId, userId, groupId), warnings, siteId);
        CoreEvents.trigger(ADDON_MOD_WIKI_AUTO_SYNCED, {
          siteId,
          subwikiId,
          wikiId,
          userId,
          groupId,
          created,
          discarded,
          warnings,
        });
      }),
    );
  }

  private getBlockIdOf({ subwikiid, wikiid, userid, groupid }: AddonModWikiStoredPage): string {
    return this.getSubwikiBlockId(subwikiid, wikiid, userid, groupid);
  }

  private async sendPage(
    page: AddonModWikiStoredPage,
    result: AddonModWikiSyncSubwikiResult,
    siteId: string,
  ): Promise<void> {
    const { title, subwikiid, wikiid, userid, groupid } = page;
    const sent = { updated: false, warnings: [] as string[] };
    const notices: string[] = [];
    const change = { ...PAGES, siteId, key: { subwikiid, wikiid, userid, groupid, title } };
    let pageId: number | undefined;
    await AddonModWikiOffline.noteSent(
      title,
      await beginSending(page.cachedcontent, siteId),
      siteId,
      subwikiid,
      wikiid,
      userid,
      groupid,
    );
    try {
      await this.sendStoredChange(sent, CoreTextUtils.escapeHTML(title), change, async (record) => {
        // This runs again if the user has changed the page while it was being sent. By then, the page exists.
        pageId = pageId
          ? await AddonModWiki.editPage(pageId, record.cachedcontent, undefined, siteId)
          : await this.createPage(record, notices, siteId);
      });
    } finally {
      result.updated ||= sent.updated;
      result.warnings.push(...sent.warnings, ...notices);
      if (pageId) result.created.push({ pageId, title });
      else if (sent.warnings.length) result.discarded.push({ title, warning: sent.warnings[0] });
    }
  }

  /**
   * Creates a page. When somebody else was faster with its title, it gets another one, so that neither text is lost.
   */
  private async createPage(page: AddonModWikiStoredPage, notices: string[], siteId: string): Promise<number> {
    const { title, cachedcontent, subwikiid: subwikiId, wikiid: wikiId, userid: userId, groupid: groupId } = page;
    const options = { subwikiId, wikiId, userId, groupId, siteId };
    try {
      return await AddonModWiki.newPageOnline(title, cachedcontent, options);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
      const taken = await findTakenTitle(page, siteId);
      if (!taken) throw error;
      const samePageId = await this.bringUpToDate(taken, cachedcontent, siteId);
      if (samePageId) return samePageId;

      const pageId = await AddonModWiki.newPageOnline(taken.freeTitle, cachedcontent, options);
      notices.push(
        Translate.instant('addon.mod_wiki.pagerenamed', {
          title: CoreTextUtils.escapeHTML(title),
          newtitle: CoreTextUtils.escapeHTML(taken.freeTitle),
        }),
      );
      return pageId;
    }
  }

  /**
   * Gives a page that has arrived before the text that it has by now. Answers nothing when there is none, or when
   * nobody may change it.
   */
  private async bringUpToDate(
    { samePageId, isLatest }: AddonModWikiTakenTitle,
    text: string,
    siteId: string,
  ): Promise<number | undefined> {
    if (!samePageId || isLatest) return samePageId;
    try {
      return await AddonModWiki.editPage(samePageId, text, undefined, siteId);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
      // the site refuses the change, as when somebody else is editing the page
      return undefined;
    }
  }

  private async invalidateWiki(wikiId: number, { created }: AddonModWikiSyncedPages, siteId: string): Promise<void> {
    // a page that was written from a link may be stored without the id of its wiki
    const id =
      wikiId || (created.length ? (await AddonModWiki.getPageContents(created[0].pageId, { siteId })).wikiid : 0);
    if (id) await AddonModWiki.invalidateLists(id, siteId);
  }
}

export const AddonModWikiSync = makeSingletonProxy(AddonModWikiSyncProvider);

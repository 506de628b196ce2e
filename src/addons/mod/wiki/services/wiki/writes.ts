/*
 * Sends new and changed pages to the site, and brings the answers stored on the device in line
 * once the site has accepted them. `newPage` is the way in for a page that may have to wait: it
 * lets `sendOrStore` either send through `newPageOnline` or keep a row for later. `newPageOnline`
 * and `editPage` reject when the site can't be reached. Editing takes a lock first, through
 * `getPageForEditing`.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { withSent } from '@/core/classes/arrived';
import { sendOrStore } from '@/core/classes/send-or-store';
import { storeNew, updateStored } from '@/core/classes/site/invalidate';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { applyEdit } from '../../classes/apply-edit';
import { ADDON_MOD_WIKI_COMPONENT } from '../../constants';
import type {
  AddonModWikiEditPageSection,
  AddonModWikiPageContents,
  AddonModWikiSubwikiIds,
  AddonModWikiSubwikiPage,
} from '../../types';
import { AddonModWikiOffline } from '../wiki-offline';
import { getPageContentsCacheKey, getSubwikiPagesCacheKey } from './cache-keys';
import { AddonModWikiReads } from './reads';

/**
 * `subwikiId` is enough to place a page. Without it, the wiki, user and group do.
 */
export interface AddonModWikiNewPageOptions extends AddonModWikiSubwikiIds {
  cmId?: number;
  siteId?: string;
}

/** What the site is told about wikis. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiWrites {
  private readonly reads = inject(AddonModWikiReads);

  /**
   * Takes a page to edit it, and locks it for others for a while.
   *
   * @param lockOnly Whether to do no more than lock it again.
   */
  async getPageForEditing(
    pageId: number,
    section?: string,
    lockOnly?: boolean,
    siteId?: string,
  ): Promise<AddonModWikiEditPageSection> {
    const site = await CoreSites.getSite(siteId);
    // This is sent as a write because it sets a lock on the site. `section` and `lockonly` are
    // left out of the request altogether when they aren't wanted. The filter is off, as the text
    // is to be edited and saved again.
    const { pagesection } = await site.write<{ pagesection: AddonModWikiEditPageSection }>(
      'mod_wiki_get_page_for_editing',
      { pageid: pageId, ...(section && { section }), ...(lockOnly && { lockonly: true }) },
      { filter: false },
    );
    return pagesection;
  }

  /** @param shown The content with the addresses of its files, if it has any. */
  async editPage(pageId: number, content: string, section?: string, siteId?: string, shown = content): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const { pageid } = await site.write<{ pageid: number }>(
      'mod_wiki_edit_page',
      { pageid: pageId, content, ...(section && { section }) },
      { membersExpected: { pageid: 'number' } },
    );
    // Runs only after the site has accepted the text. The site gets `content`, but the stored page
    // gets `shown`, since that is what the reader displays. With a section, `applyEdit` is told
    // which part has changed.
    await updateStored<{ page: AddonModWikiPageContents }>(
      getPageContentsCacheKey(pageId),
      ({ page }) => void (page.cachedcontent = applyEdit(page.cachedcontent, shown, section)),
      siteId,
    );
    return pageid;
  }

  /** Answers the id of the page, or -1 when it waits on the device. */
  async newPage(title: string, content: string, options: AddonModWikiNewPageOptions = {}): Promise<number> {
    // The site is settled here, before the first wait, so that looking up, sending, storing and
    // forgetting all concern the same one.
    const { subwikiId, wikiId, userId, groupId, siteId = CoreSites.getCurrentSiteId() } = options;
    // An earlier version of this page that still waits. It is read before sending, because both
    // the handling of a refused title and the check before waiting depend on it.
    const stored = await CoreUtils.ignoreErrors(
      AddonModWikiOffline.getNewPage(title, subwikiId, wikiId, userId, groupId, siteId),
    );
    const pageId = await sendOrStore({
      siteId,
      version: content,
      send: () =>
        this.newPageOnline(title, content, { ...options, siteId }).catch(async (error: unknown) => {
          // Other errors, such as a lost connection, go on unchanged to `sendOrStore`.
          if (!CoreUtils.isWebServiceError(error)) throw error;
          // if the page has waited and arrived without an answer, the site refuses its title, and has to change that page
          const { findTakenTitle } = await import('../../classes/taken-title');
          // Without a waiting version there was no earlier attempt, so the title belongs to
          // another page and the refusal stands.
          const taken = stored && (await findTakenTitle(stored, siteId));
          if (!taken?.samePageId) throw error;
          return this.editPage(taken.samePageId, content, undefined, siteId);
        }),
      rows: async (sent) =>
        withSent(
          await AddonModWikiOffline.toNewPageRow(title, content, subwikiId, wikiId, userId, groupId, siteId),
          sent,
        ),
      // A page that waits already may be saved again without a check of its title; a new one is
      // checked first.
      checkBeforeWaiting: async () => stored ?? this.checkTitle(title, { ...options, siteId }),
      forget: () => AddonModWikiOffline.deleteNewPage(title, subwikiId, wikiId, userId, groupId, siteId),
    });
    return pageId || -1;
  }

  async newPageOnline(title: string, content: string, options: AddonModWikiNewPageOptions = {}): Promise<number> {
    const [subwikiid, wikiid, userid, groupid] = [
      options.subwikiId,
      options.wikiId,
      options.userId,
      options.groupId,
    ].map((id) => AddonModWikiOffline.convertToPositiveNumber(id));
    // A subwiki id wins: subwiki 7 in wiki 3 sends only `subwikiid` 7. With wiki 3 alone, the user
    // and group go along to name the subwiki.
    const place = subwikiid ? { subwikiid } : wikiid ? { wikiid, userid, groupid } : {};
    const site = await CoreSites.getSite(options.siteId);
    const { pageid } = await site.write<{ pageid: number }>(
      'mod_wiki_new_page',
      { title, content, contentformat: 'html', ...place },
      { membersExpected: { pageid: 'number' } },
    );
    // Stored answers hold titles as HTML, as the site sends them, and the reads decode them. "A &
    // B" is therefore stored as "A &amp; B"; a plain title would be decoded once too often.
    const asAnswered = CoreTextUtils.escapeHTML(title);
    // No group becomes -1 here, as it does in the key that `getSubwikiPages` uses. With 0 the key
    // would name another entry, and the new page would be missing from the stored list.
    await updateStored<{ pages: AddonModWikiSubwikiPage[] }>(
      getSubwikiPagesCacheKey(wikiid, groupid || -1, userid),
      ({ pages }) => void pages.push({ id: pageid, subwikiid, title: asAnswered, firstpage: false, timemodified: 0 }),
      options.siteId,
    );
    // The stored text carries the ids of its wiki and subwiki, so it is written only when both are
    // known.
    if (subwikiid && wikiid) {
      const page: AddonModWikiPageContents = {
        ...{ id: pageid, title: asAnswered, cachedcontent: content, caneditpage: true },
        ...{ wikiid, subwikiid, groupid, userid },
      };
      const preSets = { component: ADDON_MOD_WIKI_COMPONENT, componentId: options.cmId };
      await storeNew({ page }, { ...preSets, cacheKey: getPageContentsCacheKey(pageid) }, options.siteId);
    }
    return pageid;
  }

  logView(wikiId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log('mod_wiki_view_wiki', { wikiid: wikiId }, ADDON_MOD_WIKI_COMPONENT, wikiId, siteId);
  }

  /**
   * The view is logged for the page, but filed under the id of the wiki.
   */
  logPageView(pageId: number, wikiId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log('mod_wiki_view_page', { pageid: pageId }, ADDON_MOD_WIKI_COMPONENT, wikiId, siteId);
  }

  /** Rejects when the subwiki has a page with that title, as far as the device knows. */
  private async checkTitle(
    title: string,
    { subwikiId, wikiId, cmId, siteId }: AddonModWikiNewPageOptions,
  ): Promise<void> {
    // the site may have got this very page, if only its answer was lost
    const readingStrategy = CoreSitesReadingStrategy.ONLY_CACHE;
    // Only stored answers are asked, as the device may be offline. If the list was never stored,
    // the title counts as free and the page may wait.
    if (
      wikiId &&
      subwikiId &&
      (await this.reads.isTitleUsed(wikiId, subwikiId, title, { cmId, readingStrategy, siteId }))
    ) {
      throw new CoreError(Translate.instant('addon.mod_wiki.pageexists'));
    }
  }
}

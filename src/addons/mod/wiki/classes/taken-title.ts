import { askSite, getSent } from '@/core/classes/arrived';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModWikiStoredPage } from '../services/database';
import { AddonModWiki } from '../services/wiki';

export interface AddonModWikiTakenTitle {
  /**
   * Id of the page with that title, if it holds a text that was sent from here: it has arrived before, without an
   * answer.
   */
  samePageId?: number;
  /** Whether that page has the latest version of the text. */
  isLatest: boolean;
  /** A title that nobody has taken yet. */
  freeTitle: string;
}

/**
 * Finds out whether the site has got a page with the title of one that was written offline. Answers nothing when it
 * hasn't.
 */
export async function findTakenTitle(
  stored: AddonModWikiStoredPage,
  siteId: string,
): Promise<AddonModWikiTakenTitle | undefined> {
  const { title, wikiid, groupid: groupId, userid: userId, cachedcontent } = stored;
  if (!wikiid) return undefined;
  const { ONLY_NETWORK, AS_WRITTEN } = CoreSitesReadingStrategy;
  const options = { siteId, readingStrategy: ONLY_NETWORK };
  const pages = await askSite(() => AddonModWiki.getSubwikiPages(wikiid, { ...options, groupId, userId }));
  const taken = pages.find((page) => page.title === title);
  if (!taken) return undefined;

  const titles = new Set(pages.map((page) => page.title));
  const titleOf = (number: number): string => `${title} (${number})`;
  let number = 2;
  while (titles.has(titleOf(number))) number++;
  const [onSite] = await askSite(async () => [
    textOf((await AddonModWiki.getPageContents(taken.id, { siteId, readingStrategy: AS_WRITTEN })).cachedcontent),
  ]);
  const versions = getSent<string>(stored)?.versions ?? [];
  const isSame = onSite === textOf(cachedcontent);
  // pages are compared by their words, but the user may since have changed a picture only
  const isLatest = isSame && versions.every((text) => text === cachedcontent || textOf(text) !== onSite);
  const isOwn = isSame || versions.some((text) => textOf(text) === onSite);
  return { freeTitle: titleOf(number), isLatest, ...(isOwn && { samePageId: taken.id }) };
}

/** What somebody has written, without what the site adds and the marks of links. */
function textOf(html: string): string {
  const page = CoreDomUtils.toSafeElement(html);
  page.querySelectorAll('.wiki-toc, .wiki_edit_section').forEach((addition) => addition.remove());
  return page.textContent.replace(/[\s[\]]/g, '');
}

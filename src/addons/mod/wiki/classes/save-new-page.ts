import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModWiki } from '../services/wiki';
import { AddonModWikiOffline } from '../services/wiki-offline';
import type { AddonModWikiSubwikiIds } from '../types';
import { findTakenTitle } from './taken-title';

/**
 * Saves a page that the site doesn't have yet. Answers its id, or -1 when it waits on the device.
 *
 * @param storedTitle Title under which the same page has waited until now.
 */
export async function saveNewPage(
  title: string,
  content: string,
  storedTitle: string | undefined,
  options: AddonModWikiSubwikiIds & { cmId?: number },
): Promise<number> {
  const { subwikiId, wikiId, userId, groupId } = options;
  const siteId = CoreSites.getCurrentSiteId();
  const place = [subwikiId, wikiId, userId, groupId] as const;
  if (title !== storedTitle && (await CoreUtils.promiseWorks(AddonModWikiOffline.getNewPage(title, ...place)))) {
    throw new CoreError(Translate.instant('addon.mod_wiki.pageexists'));
  }
  const stored =
    title === storedTitle ? await CoreUtils.ignoreErrors(AddonModWikiOffline.getNewPage(title, ...place)) : undefined;
  const pageId = await AddonModWiki.newPage(title, content, options).catch(async (error: unknown) => {
    // The page that has waited may have arrived before, if only the site's answer was lost. Then the site refuses its
    // title, and this has to change the page that is there.
    const taken =
      stored && CoreUtils.isWebServiceError(error)
        ? await CoreUtils.ignoreErrors(findTakenTitle(stored, siteId))
        : undefined;
    if (!taken?.samePageId) throw error;
    await AddonModWiki.editPage(taken.samePageId, content, undefined, siteId);
    await CoreUtils.ignoreErrors(AddonModWikiOffline.deleteNewPage(title, ...place, siteId));
    return taken.samePageId;
  });
  if (storedTitle && title !== storedTitle)
    await CoreUtils.ignoreErrors(AddonModWikiOffline.deleteNewPage(storedTitle, ...place));
  return pageId;
}

import { CoreError } from '@/core/classes/errors/error';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModWiki } from '../services/wiki';
import { AddonModWikiOffline } from '../services/wiki-offline';
import type { AddonModWikiSubwikiIds } from '../types';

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
  const place = [subwikiId, wikiId, userId, groupId] as const;
  if (title !== storedTitle && (await CoreUtils.promiseWorks(AddonModWikiOffline.getNewPage(title, ...place)))) {
    throw new CoreError(Translate.instant('addon.mod_wiki.pageexists'));
  }
  const pageId = await AddonModWiki.newPage(title, content, options);
  if (storedTitle && title !== storedTitle)
    await CoreUtils.ignoreErrors(AddonModWikiOffline.deleteNewPage(storedTitle, ...place));
  return pageId;
}

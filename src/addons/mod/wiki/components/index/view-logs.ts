import { CoreUtils } from '@/core/services/utils';
import { AddonModWiki } from '../../services/wiki';
import type { AddonModWikiIndexComponent } from './index';

/** Tells the site, and the statistics, that the user looks at a page. */
export async function logPageView(screen: AddonModWikiIndexComponent, pageId: number): Promise<void> {
  const { wiki, currentPageObj } = screen;
  if (!wiki) return;
  // the page is shown even if the site can't log the view
  await CoreUtils.ignoreErrors(AddonModWiki.logPageView(pageId, wiki.id));
  await screen.logEvent('mod_wiki_view_page', {
    name: currentPageObj?.title,
    data: { pageid: pageId },
    url: `/mod/wiki/view.php?page=${pageId}`,
  });
}

/** The same for a wiki that was opened at its first page. Rejects when the site refuses it. */
export async function logWikiView(screen: AddonModWikiIndexComponent): Promise<void> {
  const { wiki, currentPageObj, subwikiId: subwiki, userId: userid, groupId: groupid } = screen;
  const name = currentPageObj?.title;
  if (!wiki) return;
  await AddonModWiki.logView(wiki.id);
  if (!groupid && !userid) return screen.logEvent('mod_wiki_view_wiki', { name });
  await screen.logEvent('mod_wiki_view_wiki', {
    name,
    data: { subwiki, userid, groupid },
    url: `/mod/wiki/view.php?wid=${wiki.id}&title=${wiki.firstpagetitle}${subwikiQuery(screen)}`,
  });
}

function subwikiQuery({ loadedSubwikis, userId = 0, groupId = 0 }: AddonModWikiIndexComponent): string {
  const hasUsers = loadedSubwikis.some(({ userid }) => userid > 0);
  const hasGroups = loadedSubwikis.some(({ groupid }) => groupid > 0);
  if (hasUsers && hasGroups) return `&groupanduser=${groupId}-${userId}`;
  return hasUsers ? `&uid=${userId}` : `&group=${groupId}`;
}

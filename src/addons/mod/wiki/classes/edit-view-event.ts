/*
 * Builds the analytics event for the form of a wiki page. A page id makes it an edit; without one
 * it is a new page, and the address depends on which ids are known.
 */
import { type CoreAnalyticsEvent, CoreAnalyticsEventType } from '@/core/services/analytics';
import { Translate } from '@/core/singletons';
import type { AddonModWikiSubwikiIds } from '../types';

interface EditedPage extends AddonModWikiSubwikiIds {
  pageId?: number;
  section?: string;
  title: string;
}

/** What to tell the statistics when somebody opens the form of a page. */
export function getEditViewEvent({
  pageId,
  section,
  title,
  wikiId,
  subwikiId,
  userId,
  groupId,
}: EditedPage): CoreAnalyticsEvent {
  return {
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: pageId ? 'mod_wiki_edit_page' : 'mod_wiki_new_page',
    name: title || Translate.instant('addon.mod_wiki.newpagehdr'),
    data: { id: wikiId, subwiki: subwikiId, category: 'wiki' },
    url: getUrl(),
  };

  function getUrl(): string {
    // "My page" becomes "My+page".
    const inAddress = (text: string): string => text.replaceAll(' ', '+');
    if (pageId) return `/mod/wiki/edit.php?pageid=${pageId}${section ? `&section=${inAddress(section)}` : ''}`;
    // With title "My page" and subwiki 7 this gives
    // "/mod/wiki/create.php?swid=7&title=My+page&action=new". Without a subwiki id, or with 0, the
    // next case names the place by wiki, group and user.
    if (title && subwikiId) return `/mod/wiki/create.php?swid=${subwikiId}&title=${inAddress(title)}&action=new`;
    if (title)
      return `/mod/wiki/create.php?wid=${wikiId}&group=${groupId ?? 0}&uid=${userId ?? 0}&title=${inAddress(title)}`;
    return `/mod/wiki/create.php?action=new&wid=${wikiId}&swid=${subwikiId}`;
  }
}

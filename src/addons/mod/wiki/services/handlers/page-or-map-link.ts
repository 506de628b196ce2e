import { Injectable } from '@angular/core';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWikiPageLinkHandlerBase } from './page-link-base';

/** The map that lists all pages. The app has no others. */
const PAGE_LIST_MAP = '5';

/** Opens links to pages, and to the map of their wiki. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiPageOrMapLinkHandlerService extends AddonModWikiPageLinkHandlerBase {
  override name = 'AddonModWikiPageOrMapLinkHandler';
  override pattern = /\/mod\/wiki\/(?:view|map)\.php.*[?&]pageid=\d+/;

  override isEnabled(_siteId: string, url: string, { id, option }: Partial<CoreContentLinksParams>): boolean {
    if (isMap(url)) return !option || option === PAGE_LIST_MAP;
    // with `id`, the link leads to the wiki itself
    return id === undefined;
  }

  protected override async open(siteId: string, url: string, { pageid }: CoreContentLinksParams): Promise<void> {
    const { openLinkedPage } = await import('../../classes/follow-links');
    await openLinkedPage(siteId, Number(pageid), isMap(url) ? 'map' : 'page');
  }
}

export const AddonModWikiPageOrMapLinkHandler = makeSingletonProxy(AddonModWikiPageOrMapLinkHandlerService);

const isMap = (url: string): boolean => url.includes('mod/wiki/map.php');

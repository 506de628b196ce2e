/*
 * Hands the parameters of a matching edit.php link to openEditPage, through the action that the
 * base class builds. The action offers a course id too, but it isn't needed here, so open leaves
 * it out.
 */
import { Injectable } from '@angular/core';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWikiPageLinkHandlerBase } from './page-link-base';

/** Opens links that edit a page, or a section of it. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiEditLinkHandlerService extends AddonModWikiPageLinkHandlerBase {
  override name = 'AddonModWikiEditLinkHandler';
  /**
   * Only a numeric pageid is required; a section isn't looked at here.
   */
  override pattern = /\/mod\/wiki\/edit\.php.*[?&]pageid=\d+/;

  protected override async open(siteId: string, _url: string, params: CoreContentLinksParams): Promise<void> {
    const { openEditPage } = await import('../../classes/follow-links');
    await openEditPage(siteId, params);
  }
}

export const AddonModWikiEditLinkHandler = makeSingletonProxy(AddonModWikiEditLinkHandlerService);

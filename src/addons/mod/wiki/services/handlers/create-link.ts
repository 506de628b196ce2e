/*
 * Sends links to create.php into openCreatePage, which the base class runs as the link's action
 * once the pattern has matched. All parameters of the link go along, with the course id that
 * getLinkCourseId works out from them and the caller's.
 */
import { Injectable } from '@angular/core';
import { getLinkCourseId } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWikiPageLinkHandlerBase } from './page-link-base';

/** Opens links to pages that nobody has written yet. They work within wikis only. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiCreateLinkHandlerService extends AddonModWikiPageLinkHandlerBase {
  override name = 'AddonModWikiCreateLinkHandler';
  /**
   * A link such as create.php?swid=3&title=Birds matches; one without digits after swid doesn't.
   */
  override pattern = /\/mod\/wiki\/create\.php.*[?&]swid=\d+/;

  protected override async open(
    siteId: string,
    _url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): Promise<void> {
    const { openCreatePage } = await import('../../classes/follow-links');
    await openCreatePage(siteId, params, getLinkCourseId(params, courseId));
  }
}

export const AddonModWikiCreateLinkHandler = makeSingletonProxy(AddonModWikiCreateLinkHandlerService);

/*
 * Leads links to the contact requests to the page of contacts, for accounts whose site has both
 * messaging and conversations.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { hasGroupMessagingInSite, isMessagingEnabled } from '../availability';

/** Opens links to the requests of people who want to be contacts. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesContactRequestLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonMessagesContactRequestLinkHandler';
  /**
   * Open at both ends: a site in a subfolder matches, and so does a link with parameters, which
   * `getActions` doesn't read.
   */
  override pattern = /\/message\/pendingcontactrequests\.php/;

  override async isEnabled(siteId: string): Promise<boolean> {
    // Conversations are only asked about when messaging is on; a site without them leaves the link
    // to others.
    return (await isMessagingEnabled(siteId)) && (await hasGroupMessagingInSite(siteId));
  }

  override getActions(): CoreLinkHandlerAction[] {
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath('/messages/contacts', { siteId }) }];
  }
}

export const AddonMessagesContactRequestLinkHandler = makeSingletonProxy(AddonMessagesContactRequestLinkHandlerService);

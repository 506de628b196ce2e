import { Injectable } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreUrl } from '@/core/singletons/url';
import type {
  CoreContentLinksData,
  CoreContentLinksHandler,
  CoreContentLinksParams,
  CoreLinkHandlerAction,
} from '../types';

/** A link as the handlers get it. */
interface Link {
  /** The original address. */
  fullUrl: string;
  /** The address relative to the site, beginning with "/". */
  url: string;
  params: CoreContentLinksParams;
  /** Ids of the accounts with which the link may open. */
  siteIds: string[];
  courseId?: number;
  data?: CoreContentLinksData;
}

/** Knows all handlers of links. Features register theirs when the app starts. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksDelegateService {
  private readonly logger = CoreLogger.getInstance('CoreContentLinksDelegate');
  private readonly handlers = new Map<string, CoreContentLinksHandler>();

  /** Adds a handler. When several have the same name, the first one counts, and this answers false for the others. */
  registerHandler(handler: CoreContentLinksHandler): boolean {
    if (this.handlers.has(handler.name)) {
      this.logger.log(`Addon '${handler.name}' already registered`);
      return false;
    }
    this.logger.log(`Registered addon '${handler.name}'`);
    this.handlers.set(handler.name, handler);
    return true;
  }

  /**
   * The actions that are possible for a link, with the best one first.
   *
   * @param courseId Id of the course in which the link was found.
   * @param username Only accounts with this name count; all accounts by default.
   * @param data Further data for the handlers.
   */
  async getActionsFor(
    url: string,
    courseId?: number,
    username?: string,
    data?: CoreContentLinksData,
  ): Promise<Required<CoreLinkHandlerAction>[]> {
    const siteIds = url ? await CoreSites.getSiteIdsFromUrl(url, true, username) : [];
    if (!siteIds.length) return [];

    const params = CoreUrlUtils.extractUrlParams(url);
    const siteUrl = (await CoreSites.getSite(siteIds[0])).getURL();
    const link: Link = { fullUrl: url, url: makeRelative(url, siteUrl), params, siteIds, courseId, data };
    const found: { priority: number; actions: Required<CoreLinkHandlerAction>[] }[] = [];

    await Promise.all(
      [...this.handlers.values()].map(async (handler) => {
        try {
          if (!handler.handles(link.url)) return;
          found.push({ priority: handler.priority ?? 0, actions: await this.getHandlerActions(handler, link) });
        } catch (error) {
          // other handlers may know the link, too
          this.logger.error(`Error getting the actions of ${handler.name}`, error);
        }
      }),
    );
    return found.sort((a, b) => b.priority - a.priority).flatMap(({ actions }) => actions);
  }

  /** The address of the site to which a link belongs, even if there is no account for it. */
  getSiteUrl(url: string): string | undefined {
    if (!url) return undefined;
    for (const handler of this.handlers.values()) {
      const siteUrl = handler.getSiteUrl(url);
      if (siteUrl) return siteUrl;
    }
    return undefined;
  }

  private async getHandlerActions(
    handler: CoreContentLinksHandler,
    link: Link,
  ): Promise<Required<CoreLinkHandlerAction>[]> {
    const { url, params, courseId, data, fullUrl } = link;
    const isEnabled = async (siteId: string): Promise<boolean> => {
      if (handler.featureName && (await CoreSites.isFeatureDisabled(handler.featureName, siteId))) return false;
      return handler.isEnabled?.(siteId, url, params, courseId) ?? true;
    };
    const siteIds = await CoreUtils.filterEnabledSites(link.siteIds, isEnabled, handler.checkAllUsers);
    if (!siteIds.length) return [];

    const actions = await handler.getActions(siteIds, url, params, courseId, data);
    // handlers of site plugins may answer nothing
    return (actions ?? []).map((entry) => ({
      message: entry.message || 'core.view',
      icon: entry.icon || 'fas-eye',
      sites: entry.sites || siteIds,
      action: (siteId) => this.run(entry, siteId, fullUrl),
    }));
  }

  /** Runs an action. If the user has to log in first, the link opens after that. */
  private async run(entry: CoreLinkHandlerAction, siteId: string, urlToOpen: string): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    if (site.isLoggedOut()) {
      if (await CoreNavigator.leaveSite(siteId, { urlToOpen })) await CoreSites.loadSite(siteId, { urlToOpen });
      return undefined;
    }

    // the session may also turn out to have ended during the action
    let isOver = false;
    const expiry = CoreEvents.on(
      CoreEvents.SESSION_EXPIRED,
      () => {
        isOver = true;
      },
      siteId,
    );
    try {
      return await entry.action(siteId);
    } finally {
      expiry.off();
      if (isOver) CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, { urlToOpen }, siteId);
    }
  }
}

export const CoreContentLinksDelegate = makeSingletonProxy(CoreContentLinksDelegateService);

function makeRelative(url: string, siteUrl: string): string {
  // The protocol and "www." may differ between the link and the account's address.
  const relative = CoreUrl.toRelativeURL(
    CoreUrlUtils.removeProtocolAndWWW(siteUrl),
    CoreUrlUtils.removeProtocolAndWWW(url),
  );
  return relative.startsWith('/') ? relative : `/${relative}`;
}

import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';

/** One thing that can be done with a link. */
export interface CoreContentLinksAction {
  /** Ids of the accounts that it can be done with. */
  sites?: string[];
  action(siteId: string): unknown;
}

/** Opens links to a site in the app. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksHelperProvider {
  /** What the first feature that knows a link would do. */
  async getFirstValidActionFor(url: string, courseId?: number, username?: string): Promise<CoreContentLinksAction | undefined> {
    void [url, courseId, username];
    return undefined; // no feature has registered links yet
  }

  /** Whether a feature knows a link, on a site of that person. */
  async canHandleLink(url: string, courseId?: number, username?: string): Promise<boolean> {
    void [url, courseId, username];
    return false; // no feature has registered links yet
  }

  /** Opens a link if a feature knows it. Answers whether one did. */
  async handleLink(url: string, username?: string, checkRoot?: boolean, openBrowserRoot?: boolean): Promise<boolean> {
    void [url, username, checkRoot, openBrowserRoot];
    return false; // no feature has registered links yet
  }
}

export const CoreContentLinksHelper = makeSingletonProxy(CoreContentLinksHelperProvider);

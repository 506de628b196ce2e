import type { CoreNavigationOptions } from '@/core/services/navigator/types';

/** Where to go once the app has started again or the login is done. */
export interface CoreRedirectPayload {
  redirectPath?: string;
  redirectOptions?: CoreNavigationOptions;
  /** An address of the site to open there. */
  urlToOpen?: string;
}

export interface CoreRedirectData extends CoreRedirectPayload {
  /** The account to load, or `CoreConstants.NO_SITE_ID`. */
  siteId: string;
}

const STORAGE_KEY = 'CoreRedirect';

/** Keeps one redirect until it is used, also while the page reloads. */
export class CoreRedirectStore {
  private redirect?: CoreRedirectData;

  /** @param forReload whether the page is about to be reloaded: the redirect then waits for the next start. */
  store(redirect: CoreRedirectData, forReload: boolean): void {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(redirect));
    this.redirect = forReload ? undefined : redirect;
  }

  /** Takes over what was stored before the page was reloaded. */
  consumeStored(): void {
    const text = sessionStorage.getItem(STORAGE_KEY);
    sessionStorage.removeItem(STORAGE_KEY);
    if (text) this.redirect = JSON.parse(text) as CoreRedirectData;
  }

  /** Gives the redirect out, once. */
  consume(): CoreRedirectData | undefined {
    const redirect = this.redirect;
    if (!redirect) return; // a stored one may be waiting for the next start
    this.redirect = undefined;
    sessionStorage.removeItem(STORAGE_KEY);

    return redirect;
  }
}

import type { CoreNavigationOptions } from '@/core/services/navigator/types';

/** The page that opens after a login or a restart of the app. */
export interface CoreRedirectPayload {
  redirectPath?: string;
  redirectOptions?: CoreNavigationOptions;
  /** An address of the site that opens there. */
  urlToOpen?: string;
}

export interface CoreRedirectData extends CoreRedirectPayload {
  /** The account to load, or `CoreConstants.NO_SITE_ID`. */
  siteId: string;
}

const STORAGE_KEY = 'CoreRedirect';

/** Stores a redirect until it is used, even if the page is reloaded meanwhile. */
export class CoreRedirectStore {
  private redirect?: CoreRedirectData;

  /** @param forReload Whether the page is about to be reloaded. The redirect is then stored for the next start. */
  store(redirect: CoreRedirectData, forReload: boolean): void {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(redirect));
    this.redirect = forReload ? undefined : redirect;
  }

  /** Reads the redirect that was stored before the page was reloaded. */
  consumeStored(): void {
    const text = sessionStorage.getItem(STORAGE_KEY);
    sessionStorage.removeItem(STORAGE_KEY);
    if (text) this.redirect = JSON.parse(text) as CoreRedirectData;
  }

  /** Answers the redirect, and deletes it. */
  consume(): CoreRedirectData | undefined {
    const redirect = this.redirect;
    // nothing is deleted here, as a stored redirect may wait for the next start
    if (!redirect) return;
    this.redirect = undefined;
    sessionStorage.removeItem(STORAGE_KEY);

    return redirect;
  }
}

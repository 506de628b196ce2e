import { inject, InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import { FrameBrowserWindow, toAddress } from './in-app-browser/window';
import { type DeviceSystemBrowser, SYSTEM_BROWSER } from './system-browser';

export interface InAppBrowserOptions {
  /** "yes" opens the page without cookies and data from earlier visits, if the browser can do that. */
  clearsessioncache?: 'yes' | 'no';
  /** Text on the close button. */
  closebuttoncaption?: string;
  /** Address for opening the page in another browser, for pages whose first address only works once. */
  originalUrl?: string;
  /** Whether the page must not load here, so that there is only a button that opens it outside. */
  onlyOutside?: boolean;
  /** Whether a button below pages of others offers to open them outside. Many on which people log in refuse frames. */
  offersOutside?: boolean;
  /** Opens the page in another browser when the user wants that. By default, it opens there at once. */
  openOutside?(url: string): Promise<void>;
}

export interface InAppBrowserEvents {
  /**
   * A page begins to load, or wants to go to an address with another scheme. The in-app browser doesn't open such an
   * address.
   */
  loadstart: { url: string };
  loadstop: { url: string };
  /** A page has sent a message. `data` is the parsed JSON. */
  message: { data: unknown };
  /** The in-app browser was closed, by the user or by the app. `url` is the last page that it knows of. */
  exit: { url: string };
}

export interface InAppBrowserWindow {
  /** Emits the events from now on. Completes after "exit". */
  on<Name extends keyof InAppBrowserEvents>(name: Name): Observable<InAppBrowserEvents[Name]>;
  /**
   * Runs a script in the page and answers a list with its value as the only item. Rejects if the page doesn't support
   * this.
   */
  executeScript(script: { code: string }): Promise<unknown[]>;
  close(): void;
}

/** Shows pages of other sites on top of the app. */
export interface DeviceInAppBrowser {
  /**
   * Opens an address. If an in-app browser is open already, the address opens there, and that browser is answered.
   *
   * @param target Has no effect, as there is only one in-app browser.
   * @param features Options. The text that `window.open` takes has no effect.
   * @throws If the address contains a script or a page itself.
   */
  open(url: string, target?: string, features?: string | InAppBrowserOptions): InAppBrowserWindow;
}

export function webInAppBrowser(systemBrowser: DeviceSystemBrowser): DeviceInAppBrowser {
  let current: FrameBrowserWindow | undefined;

  return {
    open: (url, _target, features) => {
      const address = toAddress(url);
      const options = typeof features === 'object' ? features : {};
      if (!current) {
        const opened = (current = new FrameBrowserWindow(systemBrowser, options));
        opened.on('exit').subscribe(() => (current = undefined));
      }
      current.go(address, options);

      return current;
    },
  };
}

export const IN_APP_BROWSER = new InjectionToken<DeviceInAppBrowser>('In-app browser', {
  providedIn: 'root',
  factory: () => webInAppBrowser(inject(SYSTEM_BROWSER)),
});

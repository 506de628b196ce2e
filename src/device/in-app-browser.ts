import { inject, InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import { FrameBrowserWindow, toAddress } from './in-app-browser/window';
import { type DeviceSystemBrowser, SYSTEM_BROWSER } from './system-browser';

export interface InAppBrowserOptions {
  /** "yes" opens the page without the cookies and data of earlier visits. */
  clearsessioncache?: 'yes' | 'no';
  /** What the close button says. */
  closebuttoncaption?: string;
  /** The address to open outside, when the one shown works only once. */
  originalUrl?: string;
}

export interface InAppBrowserEvents {
  /** A page begins to load, or wants to go to an address of another scheme, which is not opened. */
  loadstart: { url: string };
  loadstop: { url: string };
  /** A page has posted a JSON text; `data` is what it says. */
  message: { data: unknown };
  /** The browser was closed, by whomever. */
  exit: void;
}

export interface InAppBrowserWindow {
  /** The events from now on; they end after "exit". */
  on<Name extends keyof InAppBrowserEvents>(name: Name): Observable<InAppBrowserEvents[Name]>;
  /** Runs a script in the page; its value is the only item of the answer. Rejects when the page does not cooperate. */
  executeScript(script: { code: string }): Promise<unknown[]>;
  close(): void;
}

/** Shows a page over the app. */
export interface DeviceInAppBrowser {
  /**
   * Opens an address. While a browser is open, that one goes on with the new address and is answered again.
   *
   * @param target without effect, as there is one browser.
   * @param features a text, as `window.open` takes it, has no effect either.
   * @throws when the address is a script or holds its own content.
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
        const opened = current = new FrameBrowserWindow(systemBrowser, options);
        opened.on('exit').subscribe(() => current = undefined);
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

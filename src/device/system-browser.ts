import { InjectionToken } from '@angular/core';
import { checkAddress } from './addresses';
import { nameForPeople } from './files/name-for-people';
import { createButton, DeviceScreen } from './screens/screen';
import { deviceTexts } from './texts';

/** A browser tab that was opened before its address was known. */
export interface DeviceTab {
  /** Loads the address, unless the user has closed the tab. */
  show(url: string): void;
  /** Closes the tab if it is still empty. */
  close(): void;
}

/** Opens addresses in the browser or in other apps. */
export interface DeviceSystemBrowser {
  /**
   * Opens an address, which can also begin with "mailto:", "tel:" and the like. Rejects if the address contains a
   * script or a page itself.
   */
  open(url: string, tab?: DeviceTab): Promise<void>;
  /**
   * Opens an empty tab, whose address is set later. Safari only allows new tabs right after a tap, and no longer when
   * the app has sent a request since. Answers `undefined` if the browser refuses.
   */
  openTab(): DeviceTab | undefined;
}

const STYLES = 'main { align-items: center; justify-content: center; }';

// Kept here, as the app replaces `window.open` by its own function later.
const openWindow = window.open.bind(window);

export function webSystemBrowser(): DeviceSystemBrowser {
  return {
    open: async (url, tab) => {
      const address = checkAddress(url);
      if (!/^(https?|blob|about):$/.test(address.protocol)) return openWithLink(address.href);
      const shownIn = tab ?? openTab();
      if (shownIn) shownIn.show(address.href);
      else await askForTap(getTitle(address), deviceTexts.openOutside, () => openTab()?.show(address.href));
    },
    openTab,
  };
}

function openTab(): DeviceTab | undefined {
  const tab = openWindow('about:blank', '_blank');
  if (!tab) return undefined;
  let isUsed = false;
  tab.document.title = deviceTexts.loading;
  tab.document.documentElement.style.colorScheme = 'light dark';
  return {
    show: (url) => {
      isUsed = true;
      // prevents the page in the tab from accessing the app
      tab.opener = null;
      tab.location.replace(url);
    },
    close: () => {
      if (!isUsed) tab.close();
    },
  };
}

/** Opens an address with the app that the device has for it. */
function openWithLink(url: string): void {
  const link = document.createElement('a');
  link.href = url;
  link.click();
}

const getTitle = ({ origin, href, host }: URL): string => (origin === location.origin ? nameForPeople(href) : host);

/** Browsers open other apps only right after a tap. If the last one was too long ago, this shows a button for it. */
export async function askForTap(title: string, label: string, open: () => unknown): Promise<void> {
  const screen = new DeviceScreen({ title, styles: STYLES });
  const button = createButton(label);
  button.className = 'filled';
  let opening: unknown;
  button.addEventListener('click', () => {
    opening = open();
    screen.close();
  });
  screen.body.append(button);
  button.focus();
  await screen.closed;
  await opening;
}

export const SYSTEM_BROWSER = new InjectionToken<DeviceSystemBrowser>('System browser', {
  providedIn: 'root',
  factory: webSystemBrowser,
});

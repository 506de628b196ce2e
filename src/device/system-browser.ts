import { InjectionToken } from '@angular/core';
import { checkAddress } from './addresses';
import { nameForPeople } from './files/name-for-people';
import { createButton, DeviceScreen } from './screens/screen';
import { deviceTexts } from './texts';

/** A tab that was opened before its address was known. */
export interface DeviceTab {
  /** Goes to the address, unless the user has closed the tab meanwhile. */
  show(url: string): void;
  /** Takes the tab away again if it shows nothing yet. */
  close(): void;
}

/** Opens addresses outside of the app. */
export interface DeviceSystemBrowser {
  /** Also "mailto:", "tel:" and the like. Rejects when the address is a script or holds its own content. */
  open(url: string, tab?: DeviceTab): Promise<void>;
  /**
   * Opens a tab for an address that is yet to come. Safari allows tabs only within a tap, and takes it for over as soon as
   * the app has asked the network or the device for anything. Answers nothing when it is too late.
   */
  openTab(): DeviceTab | undefined;
}

const STYLES = 'main { align-items: center; justify-content: center; }';

// The app may put something else in its place later.
const openWindow = window.open.bind(window);

export function webSystemBrowser(): DeviceSystemBrowser {
  return {
    open: async (url, tab) => {
      const address = checkAddress(url);
      if (!/^(https?|blob|about):$/.test(address.protocol)) return openWithLink(address.href);
      const shownIn = tab ?? openTab();
      if (shownIn) shownIn.show(address.href);
      else await askToOpen(address);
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
      tab.opener = null; // the page there has no business with the app's
      tab.location.replace(url);
    },
    close: () => {
      if (!isUsed) tab.close();
    },
  };
}

/** Hands an address to whatever program the device has for it. */
function openWithLink(url: string): void {
  const link = document.createElement('a');
  link.href = url;
  link.click();
}

/** Browsers open a tab only right after a tap, and that may be too long ago. */
async function askToOpen(address: URL): Promise<void> {
  const title = address.origin === location.origin ? nameForPeople(address.href) : address.host;
  const screen = new DeviceScreen({ title, styles: STYLES });
  const button = createButton(deviceTexts.openOutside);
  button.className = 'filled';
  button.addEventListener('click', () => {
    openTab()?.show(address.href);
    screen.close();
  });
  screen.body.append(button);
  button.focus();
  await screen.closed;
}

export const SYSTEM_BROWSER = new InjectionToken<DeviceSystemBrowser>('System browser', { providedIn: 'root', factory: webSystemBrowser });

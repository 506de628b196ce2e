import { InjectionToken } from '@angular/core';
import { checkAddress } from './addresses';
import { nameForPeople } from './files/name-for-people';
import { createButton, DeviceScreen } from './screens/screen';
import { deviceTexts } from './texts';

/** Opens addresses outside of the app. */
export interface DeviceSystemBrowser {
  /** Also "mailto:", "tel:" and the like. Rejects when the address is a script or holds its own content. */
  open(url: string): Promise<void>;
}

const STYLES = 'main { align-items: center; justify-content: center; }';

// The app may put something else in its place later.
const openWindow = window.open.bind(window);

export function webSystemBrowser(): DeviceSystemBrowser {
  return {
    open: async (url) => {
      const address = checkAddress(url);
      if (!/^(https?|blob|about):$/.test(address.protocol)) return openWithLink(address.href);
      if (!openTab(address.href)) await askToOpen(address);
    },
  };
}

/** Answers whether the browser allowed it. */
function openTab(url: string): boolean {
  const tab = openWindow('about:blank', '_blank');
  if (!tab) return false;
  tab.opener = null; // the page there has no business with the app's
  tab.location.replace(url);

  return true;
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
    openTab(address.href);
    screen.close();
  });
  screen.body.append(button);
  button.focus();
  await screen.closed;
}

export const SYSTEM_BROWSER = new InjectionToken<DeviceSystemBrowser>('System browser', { providedIn: 'root', factory: webSystemBrowser });

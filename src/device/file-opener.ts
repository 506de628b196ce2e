import { inject, InjectionToken } from '@angular/core';
import { nameForPeople } from './files/name-for-people';
import { saveFile } from './files/save-file';
import { SHOWN_TYPES } from './files/shown-types';
import { type DeviceSystemBrowser, type DeviceTab, SYSTEM_BROWSER } from './system-browser';

/** Hands files to the device's viewers. */
export interface DeviceFileOpener {
  /** Opens the tab in which a file of this type will be shown, as long as a tap allows it. */
  openTab(mimetype?: string): DeviceTab | undefined;
  /** Opens a file in the viewer for its type. Takes an address that the page can load; rejects when nothing can open it. */
  open(url: string, mimetype?: string, tab?: DeviceTab): Promise<void>;
  /** Lets the user choose where to open a file. */
  openWith(url: string, mimetype?: string): Promise<void>;
}

export function webFileOpener(systemBrowser: DeviceSystemBrowser): DeviceFileOpener {
  return {
    openTab: (mimetype = '') => SHOWN_TYPES.test(mimetype) ? systemBrowser.openTab() : undefined,
    open: async (url, _mimetype, tab) => {
      if (new URL(url, document.baseURI).origin !== location.origin) return systemBrowser.open(url, tab);
      const response = await load(url);
      // the browser goes by the type that the file comes with, whatever a site has called it
      if (!SHOWN_TYPES.test(response.headers.get('Content-Type')?.split(';')[0] ?? '')) {
        return saveFile(await response.blob(), nameForPeople(url)); // the device then offers to open it
      }
      await response.body?.cancel(); // only the type mattered
      return systemBrowser.open(url, tab);
    },
    openWith: async (url, mimetype) => {
      const file = await readFile(url, mimetype);
      if (!navigator.canShare?.({ files: [file] })) return saveFile(file, file.name);
      await navigator.share({ files: [file] }).catch((error: DOMException) => {
        if (error.name !== 'AbortError') throw error; // the user has changed their mind
      });
    },
  };
}

async function load(url: string): Promise<Response> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`The file cannot be opened: ${response.status}`);

  return response;
}

async function readFile(url: string, mimetype?: string): Promise<File> {
  const content = await (await load(url)).blob();
  return new File([content], nameForPeople(url), { type: mimetype ?? content.type });
}

export const FILE_OPENER = new InjectionToken<DeviceFileOpener>('File opener', {
  providedIn: 'root',
  factory: () => webFileOpener(inject(SYSTEM_BROWSER)),
});

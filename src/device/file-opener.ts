import { inject, InjectionToken } from '@angular/core';
import { nameForPeople } from './files/name-for-people';
import { saveFile } from './files/save-file';
import { SHOWN_TYPES } from './files/shown-types';
import { askForTap, type DeviceSystemBrowser, type DeviceTab, SYSTEM_BROWSER } from './system-browser';
import { deviceTexts } from './texts';

/** Opens files with other apps. */
export interface DeviceFileOpener {
  /**
   * Opens an empty tab in which the file can be shown later. Browsers only allow that right after a tap, so it can't
   * wait until the file is loaded.
   */
  openTab(mimetype?: string): DeviceTab | undefined;
  /**
   * Opens a file with the app for its type. Needs an address that the page itself can load. Rejects if no app can open
   * it.
   */
  open(url: string, mimetype?: string, tab?: DeviceTab): Promise<void>;
  /** Lets the user choose an app for a file. */
  openWith(url: string, mimetype?: string): Promise<void>;
}

export function webFileOpener(systemBrowser: DeviceSystemBrowser): DeviceFileOpener {
  return {
    openTab: (mimetype = '') => (SHOWN_TYPES.test(mimetype) ? systemBrowser.openTab() : undefined),
    open: async (url, _mimetype, tab) => {
      if (new URL(url, document.baseURI).origin !== location.origin) return systemBrowser.open(url, tab);
      const response = await load(url);
      // the type that the site gave doesn't matter, as browsers decide by the type in the response
      if (!SHOWN_TYPES.test(response.headers.get('Content-Type')?.split(';')[0] ?? '')) {
        return saveFile(await response.blob(), nameForPeople(url)); // browsers then offer to open the saved file
      }
      // only the type was needed, not the content
      await response.body?.cancel();
      return systemBrowser.open(url, tab);
    },
    openWith: async (url, mimetype) => {
      const file = await readFile(url, mimetype);
      if (!navigator.canShare?.({ files: [file] })) return saveFile(file, file.name);
      const share = (): Promise<void> => navigator.share({ files: [file] });
      await share()
        .catch((error: DOMException) => {
          if (error.name !== 'NotAllowedError') throw error;
          return askForTap(file.name, deviceTexts.openWith, share); // the file has come too long after the tap
        })
        .catch((error: DOMException) => {
          if (error.name !== 'AbortError') throw error; // this error means that the user has cancelled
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

import { inject, InjectionToken } from '@angular/core';
import { type DeviceSystemBrowser, SYSTEM_BROWSER } from './system-browser';

/** Hands files to the device's viewers. */
export interface DeviceFileOpener {
  /** Opens a file in the viewer for its type. Takes an address that the page can load; rejects when nothing can open it. */
  open(url: string, mimetype?: string): Promise<void>;
  /** Lets the user choose where to open a file. */
  openWith(url: string, mimetype?: string): Promise<void>;
}

/** What browsers show, and what cannot hold a script: a stored page would run with the app's own rights. */
const SHOWN_TYPES = /^(application\/pdf|text\/plain|audio\/.+|video\/.+|image\/(?!svg).+)$/;

export function webFileOpener(systemBrowser: DeviceSystemBrowser): DeviceFileOpener {
  return {
    open: async (url) => {
      const isElsewhere = new URL(url, document.baseURI).origin !== location.origin;
      // the browser goes by the type that the file comes with, whatever a site has called it
      if (isElsewhere || SHOWN_TYPES.test(await readType(url))) return systemBrowser.open(url);
      saveFile(url); // the device then offers to open it
    },
    openWith: async (url, mimetype) => {
      const file = await readFile(url, mimetype);
      if (!navigator.canShare?.({ files: [file] })) return saveFile(url);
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

async function readType(url: string): Promise<string> {
  const response = await load(url);
  await response.body?.cancel(); // only the type matters

  return response.headers.get('Content-Type')?.split(';')[0] ?? '';
}

async function readFile(url: string, mimetype?: string): Promise<File> {
  const content = await (await load(url)).blob();
  return new File([content], getName(url), { type: mimetype ?? content.type });
}

function saveFile(url: string): void {
  const link = document.createElement('a');
  link.href = url;
  link.download = getName(url);
  link.click();
}

function getName(url: string): string {
  const { pathname } = new URL(url, document.baseURI);
  return decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1));
}

export const FILE_OPENER = new InjectionToken<DeviceFileOpener>('File opener', {
  providedIn: 'root',
  factory: () => webFileOpener(inject(SYSTEM_BROWSER)),
});

import { recoverStart } from './start-failure';

declare global {
  interface Window {
    /**
     * Set by the script that starts the app, for the other scripts (see tools/build/join-scripts.mjs). The gallery
     * doesn't set it, as it starts with a module.
     */
    kestroStart?: object;
    /** Built scripts load others with this (see tools/build/join-scripts.mjs). */
    kestroImport: (name: string) => Promise<unknown>;
  }
}

/** How long the browser may need to notice that the process of the service worker has ended, in milliseconds. */
const PAUSE = 500;

// That process may end with another tab, or when a phone is short of memory. Browsers fail what it was just answering, and
// a tap that needs another script would do nothing. The next try starts the service worker again.
window.kestroImport = async (name) => {
  const { href } = new URL(name, document.baseURI); // the engine of iPhones would begin at the page that is open
  try {
    return await import(/* @vite-ignore */ href);
  } catch {
    await new Promise((done) => setTimeout(done, PAUSE));
    return import(/* @vite-ignore */ href);
  }
};

// This script is loaded early, together with the polyfills. At this event, all scripts of the page have either run or
// failed to load.
addEventListener('DOMContentLoaded', () => {
  if (document.querySelector('script[defer]') && !window.kestroStart) void recoverStart();
});

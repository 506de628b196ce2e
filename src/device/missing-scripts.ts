import { recoverStart } from './start-failure';

declare global {
  interface Window {
    /**
     * Set by the script that starts the app, for the other scripts (see tools/build/join-scripts.mjs). The gallery
     * doesn't set it, as it starts with a module.
     */
    kestroStart?: object;
  }
}

// This script is loaded early, together with the polyfills. At this event, all scripts of the page have either run or
// failed to load.
addEventListener('DOMContentLoaded', () => {
  if (document.querySelector('script[defer]') && !window.kestroStart) void recoverStart();
});

import { recoverStart } from './start-failure';

declare global {
  interface Window {
    /** What the script of the start leaves to others (tools/build/join-scripts.mjs). The gallery has a module instead. */
    kestroStart?: object;
  }
}

// Loaded with the polyfills. At this event, the scripts of the page have run or could not be loaded.
addEventListener('DOMContentLoaded', () => {
  if (document.querySelector('script[defer]') && !window.kestroStart) void recoverStart();
});

import { openScreens } from './screens/screen';

/** Object of the browser that reports the back button or gesture of a phone. Not all browsers have it. */
interface CloseWatcher extends EventTarget {
  destroy(): void;
}

declare global {
  interface Window {
    CloseWatcher?: new () => CloseWatcher;
  }
}

/**
 * Makes the device's back button trigger the event "backbutton" of the document, instead of going back in the browser's
 * history. Answers a function that lets the browser handle the next press. After the next tap, the event is triggered
 * again.
 */
export function watchBackButton(): () => void {
  const { CloseWatcher } = window;
  if (!CloseWatcher) return () => undefined;

  let watcher: CloseWatcher | undefined;
  let isReleased = false;
  let isEscape = false;
  const watch = (): void => {
    watcher = new CloseWatcher();
    watcher.addEventListener('close', () => {
      watcher = undefined;
      if (!isEscape && !openScreens.size) document.dispatchEvent(new Event('backbutton'));
      if (!isReleased) watch();
    });
  };

  // the browser treats the Escape key like the back button, but whatever that key closes listens for the key itself
  document.addEventListener(
    'keydown',
    ({ key }) => {
      isEscape = key === 'Escape';
      setTimeout(() => (isEscape = false));
    },
    true,
  );
  document.addEventListener(
    'pointerdown',
    () => {
      isReleased = false;
      if (!watcher) watch();
    },
    true,
  );
  watch();

  return () => {
    isReleased = true;
    watcher?.destroy();
    watcher = undefined;
  };
}

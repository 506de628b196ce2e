import { openScreens } from './screens/screen';

/** Stands for the browser's "back" gesture on phones. Not all browsers have it. */
interface CloseWatcher extends EventTarget {
  destroy(): void;
}

declare global {
  interface Window {
    CloseWatcher?: new () => CloseWatcher;
  }
}

/**
 * Turns the device's back button into the event "backbutton" of the document, instead of a step back in the browser's history.
 * Answers a function that leaves the next press to the browser. The next tap brings the event back.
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

  // the key counts as the gesture too, but what it closes listens to the key itself
  document.addEventListener('keydown', ({ key }) => {
    isEscape = key === 'Escape';
    setTimeout(() => isEscape = false);
  }, true);
  document.addEventListener('pointerdown', () => {
    isReleased = false;
    if (!watcher) watch();
  }, true);
  watch();

  return () => {
    isReleased = true;
    watcher?.destroy();
    watcher = undefined;
  };
}

import { InjectionToken } from '@angular/core';
import { distinctUntilChanged, fromEvent, map, type Observable, share } from 'rxjs';

/** The on-screen keyboard. */
export interface DeviceKeyboard {
  /** Emits the height of the keyboard in pixels when it opens or changes, and 0 when it closes. */
  readonly heightChanges: Observable<number>;
  show(): void;
  hide(): void;
}

/**
 * If the page gets smaller by less than this, in pixels, the reason is not a keyboard. Browsers also show and hide
 * their own toolbars.
 */
const MIN_HEIGHT = 120;

/**
 * Browsers don't report the keyboard to pages. So this looks whether the page gets smaller while a field has the focus.
 */
export function webKeyboard(): DeviceKeyboard {
  const view = window.visualViewport ?? window;
  let width = 0;
  let fullHeight = 0;

  const measure = (): number => {
    const height = window.visualViewport ? visualViewport!.height * visualViewport!.scale : innerHeight;
    // the device was turned, or the page has more room than before; both give a new height without keyboard
    if (width !== innerWidth || height > fullHeight) [width, fullHeight] = [innerWidth, height];
    const missing = Math.round(fullHeight - height);

    return missing >= MIN_HEIGHT && navigator.maxTouchPoints > 0 && isTyping() ? missing : 0;
  };
  measure();

  return {
    heightChanges: fromEvent(view, 'resize').pipe(map(measure), distinctUntilChanged(), share()),
    show: () => (navigator as { virtualKeyboard?: { show(): void } }).virtualKeyboard?.show(),
    hide: () => {
      if (isTyping()) (document.activeElement as HTMLElement).blur();
    },
  };
}

function isTyping(): boolean {
  const element = document.activeElement;
  return element instanceof HTMLElement && (element.isContentEditable || element.matches('input, textarea'));
}

export const KEYBOARD = new InjectionToken<DeviceKeyboard>('Keyboard', { providedIn: 'root', factory: webKeyboard });

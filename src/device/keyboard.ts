import { InjectionToken } from '@angular/core';
import { distinctUntilChanged, fromEvent, map, merge, type Observable, share, tap } from 'rxjs';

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
    heightChanges: merge(fromEvent(view, 'resize'), fromEvent(view, 'scroll')).pipe(
      map(measure),
      tap(keepAbove),
      distinctUntilChanged(),
      share(),
    ),
    show: () => (navigator as { virtualKeyboard?: { show(): void } }).virtualKeyboard?.show(),
    // who writes with a real keyboard keeps his place
    hide: () => {
      if (measure()) (document.activeElement as HTMLElement).blur();
    },
  };
}

/**
 * Keeps the page above the keyboard. Most browsers do that themselves, as the viewport of the page asks for it. Safari
 * puts the keyboard over the lower part of the page instead, and moves the upper part out of sight.
 */
function keepAbove(keyboardHeight: number): void {
  const { body, documentElement, activeElement } = document;
  const full = documentElement.clientHeight;
  const visible = visualViewport!.height * visualViewport!.scale;
  if (!keyboardHeight || full - visible < MIN_HEIGHT) return void body.style.removeProperty('height');
  // a part of the whole and not pixels, as these are larger when the user has chosen a larger text
  const height = `${(100 * visible) / full}%`;
  if (body.style.height !== height) {
    body.style.height = height;
    activeElement!.scrollIntoView({ block: 'nearest' });
  }
  // who has enlarged the page moves it by himself
  if (visualViewport!.scale < 1.01) scrollTo(0, 0);
}

function isTyping(): boolean {
  const element = document.activeElement;
  return element instanceof HTMLElement && (element.isContentEditable || element.matches('input, textarea'));
}

export const KEYBOARD = new InjectionToken<DeviceKeyboard>('Keyboard', { providedIn: 'root', factory: webKeyboard });

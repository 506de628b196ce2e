import { InjectionToken } from '@angular/core';
import { distinctUntilChanged, fromEvent, map, type Observable, share } from 'rxjs';

/** The on-screen keyboard. */
export interface DeviceKeyboard {
  /** Its height in pixels whenever it comes or changes, and 0 when it goes. */
  readonly heightChanges: Observable<number>;
  show(): void;
  hide(): void;
}

/** Nothing lower than this, in pixels, is a keyboard: browsers also show and hide their own bars. */
const MIN_HEIGHT = 120;

/** A page is not told of the keyboard: it finds itself with less room while somebody types. */
export function webKeyboard(): DeviceKeyboard {
  const view = window.visualViewport ?? window;
  let width = 0;
  let fullHeight = 0;

  const measure = (): number => {
    const height = window.visualViewport ? visualViewport!.height * visualViewport!.scale : innerHeight;
    if (width !== innerWidth || height > fullHeight) [width, fullHeight] = [innerWidth, height]; // turned, or at its largest
    const missing = Math.round(fullHeight - height);

    return missing >= MIN_HEIGHT && navigator.maxTouchPoints > 0 && isTyping() ? missing : 0;
  };
  measure();

  return {
    heightChanges: fromEvent(view, 'resize').pipe(map(measure), distinctUntilChanged(), share()),
    show: () => (navigator as { virtualKeyboard?: { show(): void } }).virtualKeyboard?.show(),
    hide: () => { if (isTyping()) (document.activeElement as HTMLElement).blur(); },
  };
}

function isTyping(): boolean {
  const element = document.activeElement;
  return element instanceof HTMLElement && (element.isContentEditable || element.matches('input, textarea'));
}

export const KEYBOARD = new InjectionToken<DeviceKeyboard>('Keyboard', { providedIn: 'root', factory: webKeyboard });

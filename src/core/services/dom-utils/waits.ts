import { CoreError } from '@/core/classes/errors/error';
import { CoreApp } from '@/core/services/app';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { CoreCancellablePromise } from '@/core/singletons/dom/cancellable-promise';

const KEYBOARD_INPUTS = [
  'date',
  'datetime',
  'datetime-local',
  'email',
  'month',
  'number',
  'password',
  'search',
  'tel',
  'text',
  'time',
  'url',
  'week',
];
const MAX_TRIES = 10;
const DELAY = 50;

/** An element of the UI kit that contains an input. */
type WrappedInput = HTMLElement & {
  getInputElement?: () => Promise<HTMLElement>;
  componentOnReady?: () => Promise<unknown>;
};

/** Whether the on-screen keyboard opens for an element. */
export function supportsInputKeyboard(element: HTMLElement): boolean {
  if (element instanceof HTMLTextAreaElement) return !element.disabled;
  return element instanceof HTMLInputElement && !element.disabled && KEYBOARD_INPUTS.includes(element.type);
}

/** Sets the focus to an element, and opens the keyboard if it needs one. */
export async function focusElement(element: HTMLElement): Promise<void> {
  const input = element as WrappedInput;
  let target: HTMLElement | undefined = element;
  if (input?.getInputElement) {
    await input.componentOnReady?.();
    target = await input.getInputElement();
  }
  if (!target?.focus) throw new CoreError('Element to focus cannot be focused');

  for (let tries = 0; tries < MAX_TRIES && target !== document.activeElement; tries++) {
    target.focus();
    if (target !== document.activeElement) {
      await CoreUtils.wait(DELAY);
      continue;
    }
    await CoreUtils.nextTick();
    if (CorePlatform.isAndroid() && supportsInputKeyboard(target)) CoreApp.openKeyboard();
  }
}

/** Looks for an element regularly until it exists. */
export async function waitElementToExist<T extends Element = HTMLElement>(
  find: () => T | null,
  tries = 100,
  delay = 100,
): Promise<T> {
  for (let left = tries; ; left--) {
    const element = find();
    if (element) return element;
    if (left <= 0) throw new Error('Element not found');
    await CoreUtils.wait(delay);
  }
}

/** Waits until all images in an element have loaded or failed. Answers whether there were any. */
export function waitForImages(element: HTMLElement): CoreCancellablePromise<boolean> {
  const pending = Array.from(element.querySelectorAll('img')).filter((image) => !image.complete);
  return new CoreCancellablePromise<boolean>((resolve) => {
    if (!pending.length) {
      resolve(false);
      return () => undefined;
    }

    const listening = new AbortController();
    let left = pending.length;
    for (const image of pending) {
      const done = new AbortController();
      const signal = AbortSignal.any([done.signal, listening.signal]);
      const count = (): void => {
        done.abort();
        if (!--left) resolve(true);
      };
      image.addEventListener('load', count, { signal });
      image.addEventListener('error', count, { signal });
    }
    return () => listening.abort();
  });
}

/**
 * On iOS, the window gets its new size some time after the device was turned. Waits for that, but not longer than half
 * a second.
 */
export async function waitForResizeDone(
  width = window.innerWidth,
  height = window.innerHeight,
  tries = 0,
): Promise<void> {
  if (!CorePlatform.isIOS()) return;
  for (; tries < MAX_TRIES && width === window.innerWidth && height === window.innerHeight; tries++)
    await CoreUtils.wait(DELAY);
}

/** Dialogs, menus and the like that were asked for, but don't cover the screen yet. */
const comingOverlays = new Set<object>();

/** The same for loading dialogs. Their work has begun already, so nothing can be tapped that they are going to cover. */
const holding = new Set<object>();
/** Lies over everything meanwhile. If the work was fast, it then stays where the finger was, which may tap once more. */
const shield = document.createElement('div');
shield.style.cssText = 'position: fixed; inset: 0; z-index: 100000';

const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';
/** Closed ones may stay in the page, to be opened again. */
const OPEN_OVERLAY = `:is(${OVERLAYS}):not(.overlay-hidden)`;
const CONTROLS = 'a, button, ion-button, ion-fab-button, ion-item, ion-tab-button, [role="button"]';

/** Two taps at one place are one tap of impatient fingers if they are no further apart. In milliseconds and pixels. */
const HASTE = 350;
const REACH = 24;
/** Nobody sees a dialog and taps on it in less time. In milliseconds. */
const REACTION = 200;

interface Tap {
  target: Element;
  /** The dialog or menu around the target. */
  overlay: Element | null;
  time: number;
  x: number;
  y: number;
}

let last: Tap | undefined;
/** When a dialog last began to open or to close. */
let lastChange = 0;
/** Those that have begun to close. */
const leaving = new WeakSet<EventTarget>();

export const findOpenOverlay = (): HTMLIonModalElement | null => document.querySelector(OPEN_OVERLAY);

/** Whether there is a dialog, menu or the like that the user could close. */
export const canCloseOverlay = (): boolean =>
  [...document.querySelectorAll(OPEN_OVERLAY)].some((overlay) => !leaving.has(overlay));

/** Has something count as coming until it is open. */
export async function whileComing<T>(opening: Promise<T>): Promise<T> {
  comingOverlays.add(opening);
  try {
    return await opening;
  } finally {
    comingOverlays.delete(opening);
  }
}

function cover(clipPath: string): void {
  shield.style.clipPath = clipPath;
  if (!shield.isConnected) document.body.append(shield);
}

/** Keeps taps off the app until a loading dialog covers it, or isn't needed any more. */
export function holdTaps(dialog: object): void {
  holding.add(dialog);
  cover('none');
}

/** @param isDone Whether the work has ended. If that was fast, a second tap of impatient fingers is still to come. */
export function allowTaps(dialog: object, isDone = false): void {
  const isHolding = holding.delete(dialog);
  if (holding.size) return;
  if (isDone && last) catchSecond(last);
  else if (isHolding) shield.remove();
}

/** Keeps taps off the place of the last one until they can be meant. Those elsewhere count. */
function catchSecond(tap: Tap): void {
  if (holding.size || tap !== last) return;
  const rest = endOfHaste(tap, lastChange) - performance.now();
  if (rest <= 0) return shield.remove();
  cover(`circle(${REACH}px at ${tap.x}px ${tap.y}px)`);
  setTimeout(() => catchSecond(tap), rest);
}

const endOfHaste = (tap: Tap, change: number): number => Math.max(tap.time + HASTE, change + REACTION);

/** The button, link or row that is pressed by a tap on something in it, such as its icon. */
export const controlOf = (target: Element): Element => target.closest(CONTROLS) ?? target;

/**
 * Whether a tap repeats the last one, which was meant once. The second one comes before anything covers the screen, or it
 * hits what has opened or closed in between, and would answer a question that nobody has read.
 *
 * @param change When a dialog last began to open or to close.
 */
export function isRepeated(tap: Tap, before: Tap, change: number): boolean {
  const isAwaited = comingOverlays.size || shield.isConnected;
  if (isAwaited && controlOf(tap.target) === controlOf(before.target)) return true;
  if (tap.overlay === before.overlay || Math.hypot(tap.x - before.x, tap.y - before.y) > REACH) return false;
  return tap.time < endOfHaste(before, change);
}

for (const kind of ['ActionSheet', 'Alert', 'Loading', 'Modal', 'Popover']) {
  document.addEventListener(`ion${kind}WillPresent`, ({ target, timeStamp }) => {
    lastChange = timeStamp;
    leaving.delete(target!);
  });
  document.addEventListener(`ion${kind}WillDismiss`, ({ target, timeStamp }) => {
    lastChange = timeStamp;
    leaving.add(target!);
  });
}

document.addEventListener(
  'click',
  (event) => {
    const { target, timeStamp: time, clientX: x, clientY: y } = event;
    if (!event.isTrusted || !(target instanceof Element)) return;
    if (target === shield) {
      if (last) last.time = time;
      return;
    }
    const tap = { target, overlay: target.closest(OVERLAYS), time, x, y };
    if (last && isRepeated(tap, last, lastChange)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      // a third one repeats it, too
      last.time = time;
      return;
    }
    last = tap;
    if (!holding.size) shield.remove();
  },
  true,
);

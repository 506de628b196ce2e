/** Dialogs, menus and the like that were asked for, but don't cover the screen yet. */
export const comingOverlays = new Set<object>();

export const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';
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

/** Has something count as coming until it is open. */
export async function whileComing<T>(opening: Promise<T>): Promise<T> {
  comingOverlays.add(opening);
  try {
    return await opening;
  } finally {
    comingOverlays.delete(opening);
  }
}

/** The button, link or row that is pressed by a tap on something in it, such as its icon. */
export const controlOf = (target: Element): Element => target.closest(CONTROLS) ?? target;

/**
 * Whether a tap repeats the last one, which was meant once. The second one comes before anything covers the screen, or it
 * hits what has opened or closed in between, and would answer a question that nobody has read.
 *
 * @param change When a dialog last began to open or to close.
 */
export function isRepeated(tap: Tap, before: Tap, change: number): boolean {
  if (comingOverlays.size && controlOf(tap.target) === controlOf(before.target)) return true;
  if (tap.overlay === before.overlay || Math.hypot(tap.x - before.x, tap.y - before.y) > REACH) return false;
  return tap.time < Math.max(before.time + HASTE, change + REACTION);
}

for (const kind of ['ActionSheet', 'Alert', 'Loading', 'Modal', 'Popover'])
  for (const phase of ['WillPresent', 'WillDismiss'])
    document.addEventListener(`ion${kind}${phase}`, ({ timeStamp }) => (lastChange = timeStamp));

document.addEventListener(
  'click',
  (event) => {
    const { target, timeStamp: time, clientX: x, clientY: y } = event;
    if (!event.isTrusted || !(target instanceof Element)) return;
    const tap = { target, overlay: target.closest(OVERLAYS), time, x, y };
    if (last && isRepeated(tap, last, lastChange)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      // a third one repeats it, too
      last.time = time;
      return;
    }
    last = tap;
  },
  true,
);

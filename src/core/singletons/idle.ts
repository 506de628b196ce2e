import { wait } from '@/core/services/utils/promises';

/** The longest time that `whenIdle` waits, in milliseconds. */
const PATIENCE = 5000;
/** Time between two checks, in milliseconds. */
const PAUSE = 100;
/** Pages below the visible one are ignored, as they may go on loading for a long time. */
const LOADING = ':is(core-loading, core-block)[aria-busy="true"]:not(.ion-page-hidden *), ion-loading';

/** Resolves when the processor is idle, whatever is loading. Safari has no `requestIdleCallback`. */
export const whenProcessorIdle = (): Promise<unknown> =>
  new Promise((resolve) => {
    (globalThis.requestIdleCallback ?? ((callback: () => void) => setTimeout(callback, PAUSE)))(resolve, {
      timeout: PATIENCE,
    });
  });

const isLoading = (): boolean => !!document.querySelector(LOADING);

async function waitWhile(isBusy: () => boolean): Promise<void> {
  for (const end = Date.now() + PATIENCE; isBusy() && Date.now() < end;) await wait(PAUSE);
}

/** Resolves when the visible page and everything on it has loaded. */
export function whenLoaded(): Promise<void> {
  return waitWhile(isLoading);
}

/** Resolves when no page is loading and the processor is idle. */
export async function whenIdle(): Promise<void> {
  await whenLoaded();
  await whenProcessorIdle();
}

/** Until when the user is pressing something, in milliseconds. During a short tap, no element is `:active` yet. */
let pressedUntil = 0;
// the click comes a moment after "pointerup"
for (const [name, time] of Object.entries({ pointerdown: PATIENCE, pointerup: PAUSE, pointercancel: PAUSE }))
  window.addEventListener(name, () => (pressedUntil = Date.now() + time), { capture: true, passive: true });

/** Resolves when the user isn't pressing anything. If the page moved during a tap, the tap would hit something else. */
export function whenReleased(): Promise<void> {
  return waitWhile(() => Date.now() < pressedUntil);
}

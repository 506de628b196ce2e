import { wait } from '@/core/services/utils/promises';

/** Whoever waits goes on after so many milliseconds in any case. */
const PATIENCE = 5000;
/** Between two looks, in milliseconds. */
const PAUSE = 100;
const LOADING = 'core-loading[aria-busy="true"], ion-loading';

/** Not all browsers know when they have nothing to do. */
const isIdle = (): Promise<unknown> => new Promise((resolve) => {
  (globalThis.requestIdleCallback ?? ((callback: () => void) => setTimeout(callback, PAUSE)))(resolve, { timeout: PATIENCE });
});

/** Pages that others cover may go on loading for long; nobody waits for those. */
const isLoading = (): boolean => [...document.querySelectorAll(LOADING)].some((element) => element.checkVisibility?.() ?? true);

async function waitWhile(isBusy: () => boolean): Promise<void> {
  for (const end = Date.now() + PATIENCE; isBusy() && Date.now() < end;) await wait(PAUSE);
}

/** Resolves when no page is loading and the processor has nothing to do. */
export async function whenIdle(): Promise<void> {
  await waitWhile(isLoading);
  await isIdle();
}

/** Resolves when no finger presses anything: what moves then would take the tap that was meant for something else. */
export function whenReleased(): Promise<void> {
  return waitWhile(() => !!document.querySelector(':active'));
}

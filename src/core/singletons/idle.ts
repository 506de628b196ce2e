import { wait } from '@/core/services/utils/promises';

/** Whoever waits goes on after so many milliseconds in any case. */
const PATIENCE = 5000;
/** Between two looks, in milliseconds. */
const PAUSE = 100;

/** Not all browsers know when they have nothing to do. */
const isIdle = (): Promise<unknown> => new Promise((resolve) => {
  (globalThis.requestIdleCallback ?? ((callback: () => void) => setTimeout(callback, PAUSE)))(resolve, { timeout: PATIENCE });
});

/** Resolves when no page is loading and the processor has nothing to do. */
export async function whenIdle(): Promise<void> {
  const end = Date.now() + PATIENCE;
  while (document.querySelector('core-loading[aria-busy="true"], ion-loading') && Date.now() < end) await wait(PAUSE);
  await isIdle();
}

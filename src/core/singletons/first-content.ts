import { CoreEvents } from './events';

/** Whoever waits goes on after so many milliseconds in any case. */
const PATIENCE = 5000;

let firstContent: Promise<void> | undefined;

/** To be called once, when the app starts. It begins anew with each log-in. */
export function watchFirstContent(): void {
  watch();
  CoreEvents.on(CoreEvents.LOGIN, watch);
}

function watch(): void {
  firstContent = new Promise((resolve) => {
    const observer = CoreEvents.on(CoreEvents.CORE_LOADING_CHANGED, ({ loaded }) => {
      if (loaded) requestAnimationFrame(check); // what has just loaded may have parts that load now
    });
    const finish = (): void => {
      observer.off();
      clearTimeout(timer);
      setTimeout(resolve); // once it has been drawn
    };
    const check = (): void => {
      if (!document.querySelector('core-loading[aria-busy="true"]')) finish();
    };
    const timer = setTimeout(finish, PATIENCE);
  });
}

/**
 * Resolves when the first page after the start, or after a log-in, has something to read; right away later on. Until then, everything
 * wants the processor, the databases and the line at the same time: what nobody waits for lets the first page go ahead.
 */
export async function afterFirstContent(): Promise<void> {
  await firstContent;
}

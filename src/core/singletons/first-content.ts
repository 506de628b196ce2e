import { CoreEvents } from './events';
import { whenLoaded } from './idle';

/** The longest time that `afterFirstContent` waits, in milliseconds. */
const PATIENCE = 5000;

/** Unset once the content is there. */
let firstContent: Promise<void> | undefined;

/** Starts to watch for the first page, and does so again after each login. Must be called once, when the app starts. */
export function watchFirstContent(): void {
  watch();
  CoreEvents.on(CoreEvents.LOGIN, watch);
}

function watch(): void {
  const content = new Promise<void>((resolve) => {
    const finish = (): void => {
      observer.off();
      clearTimeout(timer);
      // lets the browser draw the page first
      setTimeout(resolve);
    };
    const observer = CoreEvents.on(CoreEvents.CORE_LOADING_CHANGED, ({ loaded }) => {
      if (!loaded) return;
      observer.off();
      // the parts that are shown now may have content to load as well
      requestAnimationFrame(() => void whenLoaded().then(finish));
    });
    const timer = setTimeout(finish, PATIENCE);
  });
  firstContent = content;
  void content.then(() => {
    if (firstContent === content) firstContent = undefined; // else there was a login meanwhile
  });
}

export function awaitsFirstContent(): boolean {
  return !!firstContent;
}

/**
 * Waits until the first page after the start of the app, or after a login, shows its content. At any later time, it
 * resolves at once. Work that is not urgent should wait for this, as it would make the first page slower.
 */
export async function afterFirstContent(): Promise<void> {
  await firstContent;
}

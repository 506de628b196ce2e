import { CoreUtils } from '@/core/services/utils';

let tick: Promise<void> | undefined;

/** Waits for the next turn of the event loop, together with all other texts: each turn makes the whole page check for changes. */
export function sharedTick(): Promise<void> {
  return tick ??= CoreUtils.nextTick().then(() => { tick = undefined; });
}

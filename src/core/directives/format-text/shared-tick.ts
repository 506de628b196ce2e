import { CoreUtils } from '@/core/services/utils';

let tick: Promise<void> | undefined;

/**
 * Waits for the next turn of the event loop. All texts share the same wait, as each of them would make Angular check
 * the whole page otherwise.
 */
export function sharedTick(): Promise<void> {
  return (tick ??= CoreUtils.nextTick().then(() => {
    tick = undefined;
  }));
}

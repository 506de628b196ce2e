import { Keyboard, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** Tells everybody when the on-screen keyboard comes and goes, with its height in pixels. */
export function subscribeToKeyboardEvents(): void {
  Keyboard.heightChanges.subscribe((height) => Zone.run(() => CoreEvents.trigger(CoreEvents.KEYBOARD_CHANGE, height)));
}

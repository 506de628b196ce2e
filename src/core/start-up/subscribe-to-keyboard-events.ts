import { Keyboard, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** Tells everybody when the on-screen keyboard comes and goes, with its height in pixels. Styles know it by a class of the body. */
export function subscribeToKeyboardEvents(): void {
  Keyboard.heightChanges.subscribe((height) => Zone.run(() => {
    document.body.classList.toggle('keyboard-is-open', height > 0);
    CoreEvents.trigger(CoreEvents.KEYBOARD_CHANGE, height);
  }));
}

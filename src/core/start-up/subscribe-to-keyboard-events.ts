import { Keyboard, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/**
 * Triggers an event when the on-screen keyboard opens or closes, with its height in pixels. Also sets a class of the
 * body, for styles.
 */
export function subscribeToKeyboardEvents(): void {
  Keyboard.heightChanges.subscribe((height) =>
    Zone.run(() => {
      document.body.classList.toggle('keyboard-is-open', height > 0);
      CoreEvents.trigger(CoreEvents.KEYBOARD_CHANGE, height);
    }),
  );
}

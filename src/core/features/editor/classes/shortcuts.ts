/*
 * Turns a key press into an editor command by its physical key and the exact set of held
 * modifiers, which differs on iOS.
 */
import { CorePlatform } from '@/core/services/platform';
import type { EditorCommand } from './formats';

const STYLES: Record<string, EditorCommand> = {
  KeyB: { command: 'bold', parameter: 'strong' },
  KeyI: { command: 'italic', parameter: 'em' },
  KeyU: { command: 'underline', parameter: 'u' },
};
const BLOCKS: Record<string, string> = { Digit3: 'h3', Digit4: 'h4', Digit5: 'h5', Digit7: 'p' };

/** Finds the command for a key and the modifier keys that are pressed with it. */
export function findShortcut({ code, altKey, metaKey, shiftKey, ctrlKey }: KeyboardEvent): EditorCommand | undefined {
  // The digits stand for Alt, Meta, Shift and Ctrl in this order: Ctrl+B gives '0001', while
  // Ctrl+Shift+B gives '0011' and finds nothing.
  const held = [altKey, metaKey, shiftKey, ctrlKey].map(Number).join('');
  const isIOS = CorePlatform.isIOS();
  if (held === (isIOS ? '0100' : '0001')) return STYLES[code];
  if (held === (isIOS ? '1001' : '1010') && code in BLOCKS) return { command: BLOCKS[code], parameter: 'block' };
  return undefined;
}

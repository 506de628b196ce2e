/**
 * Presses the device's back button for the listener with this priority. Answers whether there is one. Others are left
 * alone, as the UI kit and the pages of earlier tests may listen, too.
 */
export function pressBackButton(listener: number): boolean {
  const handlers = new Map<number, () => void>();
  const register = (priority: number, handler: () => void): unknown => handlers.set(priority, handler);
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  handlers.get(listener)?.();
  return handlers.has(listener);
}

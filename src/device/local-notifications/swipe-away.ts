/** How far the element has to be pushed, in pixels. Otherwise, it comes back. */
const DISTANCE = 40;
/** Fingers move a little during a tap, too. In pixels. */
const TOLERANCE = 8;
const ANIMATION_TIME = 150;

/** Lets the user push an element off the screen, upwards or to a side. It needs the style `touch-action: none`. */
export function letSwipeAway(element: HTMLElement, onAway: () => void): void {
  let start: PointerEvent | undefined;
  let [x, y] = [0, 0];

  element.addEventListener('pointerdown', (event) => {
    if (event.isPrimary) start = event;
  });
  element.addEventListener('pointermove', (event) => {
    if (!start) return;
    const [right, up] = [event.clientX - start.clientX, Math.min(event.clientY - start.clientY, 0)];
    if (!element.hasPointerCapture(event.pointerId)) {
      if (Math.hypot(right, up) < TOLERANCE) return;
      // from here on, the buttons in the element get no click
      element.setPointerCapture(event.pointerId);
    }
    [x, y] = Math.abs(right) > Math.abs(up) ? [right, 0] : [0, up];
    element.style.translate = `${x}px ${y}px`;
  });

  const end = (event: PointerEvent): void => {
    if (!start) return;
    start = undefined;
    const isAway = event.type === 'pointerup' && Math.abs(x + y) >= DISTANCE;
    const target = isAway ? `${Math.sign(x) * innerWidth}px ${Math.sign(y) * innerHeight}px` : '0 0';
    const duration = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : ANIMATION_TIME;
    const moving = element.animate({ translate: target }, duration);
    element.style.translate = target;
    [x, y] = [0, 0];
    if (isAway) moving.onfinish = onAway;
  };
  element.addEventListener('pointerup', end);
  element.addEventListener('pointercancel', end);
}

/** An area of the screen, in CSS pixels. */
export interface CoreScreenArea {
  top: number;
  left: number;
  width: number;
  height: number;
}

/**
 * The position of an element, and the size of the screen. Both are in CSS pixels, which are larger when the user has
 * enlarged the app.
 */
export function measureOnScreen(element: Element): { area: CoreScreenArea; screen: { width: number; height: number } } {
  const zoom = element.currentCSSZoom ?? 1;
  const { top, left, width, height } = element.getBoundingClientRect();
  return {
    area: { top: top / zoom, left: left / zoom, width: width / zoom, height: height / zoom },
    screen: { width: window.innerWidth / zoom, height: window.innerHeight / zoom },
  };
}

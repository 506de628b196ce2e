/** A place on the screen, in the pixels that styles count in. */
export interface CoreScreenArea {
  top: number;
  left: number;
  width: number;
  height: number;
}

/** Where an element is, and how large the screen is. The user may have enlarged the pixels of styles. */
export function measureOnScreen(element: Element): { area: CoreScreenArea; screen: { width: number; height: number } } {
  const zoom = element.currentCSSZoom ?? 1;
  const { top, left, width, height } = element.getBoundingClientRect();
  return {
    area: { top: top / zoom, left: left / zoom, width: width / zoom, height: height / zoom },
    screen: { width: window.innerWidth / zoom, height: window.innerHeight / zoom },
  };
}

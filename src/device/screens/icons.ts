/**
 * Builds the icons of the screens' buttons as inline SVG, from paths drawn for a box of 24 by 24.
 */
const PATHS = {
  close: 'M6 6l12 12M18 6L6 18',
  openOutside: 'M14 4h6v6M20 4l-9 9M18 14v5a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1h5',
  switchCamera:
    'M4 12a8 8 0 0 1 13.7-5.6L20 8.5M20 4v4.500h-4.500M20 12a8 8 0 0 1-13.700 5.600L4 15.500M4 20v-4.500h4.500',
} as const;

export type ScreenIcon = keyof typeof PATHS;

export function createIcon(name: ScreenIcon): SVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const path = document.createElementNS(svg.namespaceURI, 'path');
  svg.setAttribute('viewBox', '0 0 24 24');
  // Screen readers skip the drawing, as the button around it has the label.
  svg.setAttribute('aria-hidden', 'true');
  path.setAttribute('d', PATHS[name]);
  svg.append(path);

  return svg;
}

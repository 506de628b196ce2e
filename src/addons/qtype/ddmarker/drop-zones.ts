/*
 * Turns the coordinate text of drop zones into SVG shapes, and into the point where a zone's label
 * stands. Both start from parsePositions, but what follows the first pair depends on the shape: a
 * size for a rectangle, a radius for a circle, more corners for anything else.
 */
import { type DropZone, parsePositions } from '@/protocol';

const SVG = 'http://www.w3.org/2000/svg';

/** Draws parts of a picture, in pixels of its full size: the drawing shrinks with it. */
export function drawZones(zones: DropZone[], width: number, height: number): SVGElement {
  const drawing = document.createElementNS(SVG, 'svg');
  drawing.setAttribute('viewBox', `0 0 ${width} ${height}`);
  for (const zone of zones) {
    const shape = drawShape(zone);
    if (shape) drawing.append(shape);
  }
  return drawing;
}

/** Where the text of a part stands. */
export function centreOf({ shape, coords }: DropZone): { x: number; y: number } {
  const points = parsePositions(coords);
  // The second pair is a size and not a corner: "10,20;40,30" has its centre at 10 + 40 / 2 = 30
  // and 20 + 30 / 2 = 35.
  if (shape === 'rectangle' && points.length === 2)
    return { x: points[0].x + points[1].x / 2, y: points[0].y + points[1].y / 2 };
  const sum = points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }), { x: 0, y: 0 });
  // The mean of the points; with none, dividing by 1 gives 0, 0 and not NaN.
  return { x: sum.x / (points.length || 1), y: sum.y / (points.length || 1) };
}

function drawShape({ shape, coords }: DropZone): SVGElement | undefined {
  const [first, second] = parsePositions(coords);
  if (!first) return undefined;
  // In "50,40;15" the radius is the 15 after the semicolon; one that is missing or no number
  // becomes 0.
  if (shape === 'circle') return create('circle', { cx: first.x, cy: first.y, r: Number(coords.split(';')[1]) || 0 });
  if (shape === 'rectangle')
    return second && create('rect', { x: first.x, y: first.y, width: second.x, height: second.y });
  // SVG wants spaces between the pairs: "1,2;3,4" becomes "1,2 3,4".
  return create('polygon', { points: coords.replaceAll(';', ' ') });
}

function create(name: string, attributes: Record<string, string | number>): SVGElement {
  // Without the namespace the browser would make an unknown HTML element and draw nothing.
  const element = document.createElementNS(SVG, name);
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value));
  return element;
}

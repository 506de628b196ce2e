/**
 * Classes in the HTML of questions in which things are dragged. They contain numbers: "place2" is the class of a gap,
 * and of the hidden field with the answer for this gap. "choice3" is the class of a thing to drag. "group1" is the
 * class of things and gaps that belong together.
 */

export interface ImagePosition {
  x: number;
  y: number;
}

/** The part of a picture where a marker belongs. */
export interface DropZone {
  shape: 'circle' | 'rectangle' | 'polygon';
  /** A circle as "x,y;radius", a rectangle as "x,y;width,height", or the corners of a polygon as "x,y;x,y;…". */
  coords: string;
  markertext?: string;
}

/** Class of things that can be used more than once. */
export const UNLIMITED_CLASS = 'infinite';

/** The number that follows a name in the classes of an element. 0 if there is none. */
export function classNumber(className: string, name: 'place' | 'choice' | 'group'): number {
  return Number(new RegExp(`(?:^|\\s)${name}(\\d+)(?:\\s|$)`).exec(className)?.[1] ?? 0);
}

/** Reads the positions of all markers of one kind, in pixels of the picture at its full size. */
export function parsePositions(text: string): ImagePosition[] {
  return text
    .split(';')
    .map((pair) => pair.split(',').map(Number))
    .filter((pair) => pair.length === 2 && pair.every(Number.isFinite))
    .map(([x, y]) => ({ x, y }));
}

export const formatPositions = (positions: ImagePosition[]): string =>
  positions.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`).join(';');

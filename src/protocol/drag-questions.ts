/**
 * How the HTML of questions with things to drag says what belongs together. Classes with a number do: "place2" is on a
 * gap and on the hidden field that holds what is in it, "choice3" on a thing to drag, and "group1" on what fits together.
 */

export interface ImagePosition {
  x: number;
  y: number;
}

/** A part of a picture that is meant by a marker. */
export interface DropZone {
  shape: 'circle' | 'rectangle' | 'polygon';
  /** "x,y;radius", "x,y;width,height" or the corners as "x,y;x,y;…". */
  coords: string;
  markertext?: string;
}

/** On a thing that can be used more than once. */
export const UNLIMITED_CLASS = 'infinite';

/** The number that the classes of an element give for a name; 0 when there is none. */
export function classNumber(className: string, name: 'place' | 'choice' | 'group'): number {
  return Number(new RegExp(`(?:^|\\s)${name}(\\d+)(?:\\s|$)`).exec(className)?.[1] ?? 0);
}

/** Reads where the markers of one kind are, in pixels of the picture at its full size. */
export function parsePositions(text: string): ImagePosition[] {
  return text.split(';').map((pair) => pair.split(',').map(Number)).filter((pair) => pair.length === 2 && pair.every(Number.isFinite))
    .map(([x, y]) => ({ x, y }));
}

export const formatPositions = (positions: ImagePosition[]): string => positions.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`).join(';');

/**
 * Replaces a comma in a coordinate by a point, as the site needs it. The keyboards of many languages only offer a
 * comma.
 */
export const normalizeCoordinate = (value: unknown): unknown =>
  typeof value === 'string' ? value.trim().replace(',', '.') : (value ?? '');

/** The number in a text, or `undefined`. 0 is a valid coordinate. */
export function readCoordinate(text: unknown): number | undefined {
  const number = parseFloat(String(normalizeCoordinate(text)));
  return isNaN(number) ? undefined : number;
}

/** A coordinate as sites read it. The keyboards of many languages have no point, but a comma. */
export const normalizeCoordinate = (value: unknown): unknown => typeof value === 'string' ? value.trim().replace(',', '.') : value ?? '';

/** The number in a text, or nothing. The equator and the zero meridian are places like any other. */
export function readCoordinate(text: unknown): number | undefined {
  const number = parseFloat(String(normalizeCoordinate(text)));
  return isNaN(number) ? undefined : number;
}

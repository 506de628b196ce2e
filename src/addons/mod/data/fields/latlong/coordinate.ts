/** The number in a text, or nothing. The equator and the zero meridian are places like any other. */
export function readCoordinate(text: unknown): number | undefined {
  const number = parseFloat(String(text ?? ''));
  return isNaN(number) ? undefined : number;
}

/** Helpers on numbers. */
export class CoreMath {
  /** The number, or the limit that it goes beyond. */
  static clamp(value: number, min: number, max: number): number {
    return Math.min(max, Math.max(min, value));
  }
}

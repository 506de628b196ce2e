/** Helpers on numbers. */
export class CoreMath {
  /** The number itself if it is between the limits, otherwise the limit that is nearer. */
  static clamp(value: number, min: number, max: number): number {
    return Math.min(max, Math.max(min, value));
  }
}

/** The theme's colours by their role, for badges and icons that services choose. */
export enum CoreColorRole {
  DANGER = 'danger',
  SUCCESS = 'success',
  WARNING = 'warning',
  INFO = 'info',
  LIGHT = 'light',
  NONE = '',
}

export { CoreColorRole as CoreIonicColor };

export class CoreColors {
  /** The colour, made lighter by a percentage. */
  static lighter(color: string, percent: number): string {
    return `color-mix(in srgb, ${color}, white ${percent}%)`;
  }
}

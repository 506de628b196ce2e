/** The colours of the theme by their purpose, for badges and icons that services choose. */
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
  /** A lighter shade of a colour. The percentage tells how much lighter it is. */
  static lighter(color: string, percent: number): string {
    return `color-mix(in srgb, ${color}, white ${percent}%)`;
  }
}

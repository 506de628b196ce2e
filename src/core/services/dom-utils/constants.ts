/** How long a toast stays; the configuration says how many milliseconds that is. */
export enum ToastDuration {
  LONG = 'long',
  SHORT = 'short',
  STICKY = 'sticky',
}

/** The point of an element that is looked for on the screen. */
export enum VerticalPoint {
  TOP = 'top',
  MID = 'mid',
  BOTTOM = 'bottom',
}

/** How long a toast is shown. The app's configuration has the times in milliseconds. */
export enum ToastDuration {
  LONG = 'long',
  SHORT = 'short',
  STICKY = 'sticky',
}

/** The point of an element whose visibility is checked. */
export enum VerticalPoint {
  TOP = 'top',
  MID = 'mid',
  BOTTOM = 'bottom',
}

/**
 * What pages of other sites may do in a frame: everything that they need, but not replacing the app. Without a sandbox,
 * browsers let them do that after a tap. Frames for PDF files have no sandbox, as browsers don't show PDF files in one.
 */
export const FRAME_SANDBOX = [
  'scripts',
  'same-origin',
  'forms',
  'modals',
  'popups',
  'popups-to-escape-sandbox',
  'downloads',
  'presentation',
]
  .map((right) => `allow-${right}`)
  .join(' ');

/**
 * Whether an address is that of a PDF file, judged by the name of the file. Only reliable for files on the device and
 * files of a site.
 */
export function isPdfFile(url: string): boolean {
  // people also write addresses that are none
  return URL.canParse(url, location.origin) && /\.pdf$/i.test(new URL(url, location.origin).pathname);
}

/**
 * Sets the restrictions of a frame. Must be called before the frame gets its address.
 *
 * @param isPdf Whether it is certain that the frame will show a PDF file.
 */
export function confineFrame(frame: HTMLIFrameElement, isPdf: boolean): void {
  if (!isPdf) return frame.setAttribute('sandbox', FRAME_SANDBOX);
  frame.removeAttribute('sandbox');
  addEventListener('beforeunload', askBeforeLeaving);
}

/** A link in a PDF file can replace the app, which can't be prevented. So the browser asks the user before leaving. */
function askBeforeLeaving(event: BeforeUnloadEvent): void {
  if (document.activeElement?.matches('iframe:not([sandbox])')) event.preventDefault();
}

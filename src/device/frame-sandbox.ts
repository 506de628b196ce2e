/**
 * What pages of others may do in a frame: all that they need, except to take the place of the app. After a tap, browsers let them do so
 * in frames without a sandbox. Those show no PDF files in frames that have one.
 */
export const FRAME_SANDBOX = [
  'scripts', 'same-origin', 'forms', 'modals', 'popups', 'popups-to-escape-sandbox', 'downloads', 'presentation',
].map((right) => `allow-${right}`).join(' ');

/** For addresses at which the name of a file tells what it is: on the device, and among the files of a site. */
export function isPdfFile(url: string): boolean {
  return /\.pdf$/i.test(new URL(url, location.origin).pathname);
}

/**
 * Gets a frame ready for a page of others, before it has its address.
 *
 * @param isPdf Whether nothing else than a PDF file can come.
 */
export function confineFrame(frame: HTMLIFrameElement, isPdf: boolean): void {
  if (!isPdf) return frame.setAttribute('sandbox', FRAME_SANDBOX);
  frame.removeAttribute('sandbox');
  addEventListener('beforeunload', askBeforeLeaving);
}

/** A link in a PDF file replaces the whole window, and no page can prevent that: the user has to be asked. */
function askBeforeLeaving(event: BeforeUnloadEvent): void {
  if (document.activeElement?.matches('iframe:not([sandbox])')) event.preventDefault();
}

import { CoreSites } from '@/core/services/sites';
import { CoreBrowserSessions } from '@/core/services/sites/browser-sessions';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUrl } from '@/core/singletons/url';
import { canSeparateSession, confineFrame, isPdfFile, separateSession } from '@/device';

/** An element that shows another page. */
export type CoreFrameElement = HTMLIFrameElement | HTMLFrameElement | HTMLObjectElement | HTMLEmbedElement;

export const FRAME_TAGS = ['iframe', 'frame', 'object', 'embed'];

/** The address of the page in a frame. */
export function getFrameUrl(frame: CoreFrameElement): string {
  return 'data' in frame ? frame.data : frame.src;
}

export function setFrameUrl(frame: CoreFrameElement, url: string): void {
  if ('data' in frame) frame.data = url;
  else frame.src = url;
}

/**
 * Prevents the page in a frame from replacing the app by another page. Must be called before the frame gets its
 * address.
 *
 * @param url The address that the frame is going to show.
 */
export function protectFromFrame(frame: HTMLIFrameElement, url: string): void {
  // such a page would have the same rights as the app
  frame.removeAttribute('srcdoc');
  confineFrame(frame, isPdfOfSite(url));
}

/**
 * Prevents a page of the site from opening in the session of another user. Must be called before the frame gets its
 * address. Answers false if the browser can't prevent it: then the page must not load there.
 */
export function keepOthersSessionAway(frame: HTMLIFrameElement, url: string): boolean {
  const isOthers = CoreBrowserSessions.mayBeOthers(url, 'frame');
  if (isOthers && !canSeparateSession()) return false;
  separateSession(frame, isOthers);
  if (!isOthers) CoreBrowserSessions.opened(url, 'frame');
  return true;
}

/**
 * Whether a frame can't show an address. That is so for PDF files of other sites, as browsers don't show them in frames
 * with restrictions.
 */
export function isForeignPdf(url: string): boolean {
  return CoreUrlUtils.isHttpURL(url) && !CoreUrlUtils.isLocalFileUrl(url) && isPdfFile(url) && !isPdfOfSite(url);
}

/** The name of the file at an address. */
export function fileNameOf(url: string): string {
  return CoreTextUtils.decodeURIComponent(CoreUrlUtils.getLastFileWithoutParams(url));
}

/**
 * Whether the address really is that of a PDF file on the site. Other servers may send any page with such a name. So
 * may the site's own scripts, as a path can follow their names.
 */
function isPdfOfSite(url: string): boolean {
  const address = CoreUrl.followParents(url);
  if (!address || !CoreSites.getCurrentSite()?.containsUrl(address) || !isPdfFile(address)) return false;
  const { pathname } = new URL(address);
  const [script, ...path] = CoreTextUtils.decodeURIComponent(pathname).split('.php'); // servers decode it first, too
  return !path.length || (script.endsWith('pluginfile') && !CoreUrl.mayNameOtherFile(address));
}

/** The window and the document of a frame. They are only accessible for pages of the app and of the device. */
export function getContentWindowAndDocument(frame: CoreFrameElement): {
  window: Window | null;
  document: Document | null;
} {
  const url = getFrameUrl(frame);
  if (url !== 'about:blank' && !CoreUrlUtils.isLocalFileUrl(url)) return { window: null, document: null };

  let window = 'contentWindow' in frame ? frame.contentWindow : null;
  let document: Document | null = null;
  try {
    document = ('contentDocument' in frame ? frame.contentDocument : null) ?? window?.document ?? null;
  } catch {
    // the page in the frame has gone to another site
  }
  window ??= document?.defaultView ?? null;
  if (!window && 'getSVGDocument' in frame) window = frame.getSVGDocument()?.defaultView ?? null;
  return { window, document };
}

/** Whether a message comes from the page in a frame, or from one further inside. */
export function isWithinFrame(frame: HTMLIFrameElement, source: MessageEventSource | null): boolean {
  let sender = source as Window | null;
  while (sender && sender !== frame.contentWindow && sender !== sender.parent) sender = sender.parent;
  return !!sender && sender === frame.contentWindow;
}

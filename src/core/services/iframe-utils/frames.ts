import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { confineFrame, isPdfFile } from '@/device';

/** An element that shows another page. */
export type CoreFrameElement = HTMLIFrameElement | HTMLFrameElement | HTMLObjectElement | HTMLEmbedElement;

export const FRAME_TAGS = ['iframe', 'frame', 'object', 'embed'];

/** The address that a frame shows. */
export function getFrameUrl(frame: CoreFrameElement): string {
  return 'data' in frame ? frame.data : frame.src;
}

export function setFrameUrl(frame: CoreFrameElement, url: string): void {
  if ('data' in frame) frame.data = url;
  else frame.src = url;
}

/**
 * Keeps the page of a frame from taking the place of the app. It only helps before the frame gets an address.
 *
 * @param url What the frame is to show.
 */
export function protectFromFrame(frame: HTMLIFrameElement, url: string): void {
  frame.removeAttribute('srcdoc'); // such a page would have the app's own origin
  confineFrame(frame, isPdfOfSite(url));
}

/** Whether a frame can't show an address, as browsers show no PDF file in one that is kept from taking the place of the app. */
export function isForeignPdf(url: string): boolean {
  return CoreUrlUtils.isHttpURL(url) && !CoreUrlUtils.isLocalFileUrl(url) && isPdfFile(url) && !isPdfOfSite(url);
}

/** What people call the file of an address. */
export function fileNameOf(url: string): string {
  return CoreTextUtils.decodeURIComponent(CoreUrlUtils.getLastFileWithoutParams(url));
}

/** Other servers may send a page under such a name, and so may the site's own pages, which take a path behind theirs. */
function isPdfOfSite(url: string): boolean {
  if (!URL.canParse(url) || !CoreSites.getCurrentSite()?.containsUrl(url) || !isPdfFile(url)) return false;
  const { pathname, searchParams } = new URL(url);
  const [script, ...path] = pathname.split('.php');
  return !path.length || script.endsWith('pluginfile') && !searchParams.has('file'); // which would name another one
}

/** What is inside a frame, as far as the app may look: only its own pages, and those of the device. */
export function getContentWindowAndDocument(frame: CoreFrameElement): { window: Window | null; document: Document | null } {
  const url = getFrameUrl(frame);
  if (url !== 'about:blank' && !CoreUrlUtils.isLocalFileUrl(url)) return { window: null, document: null };

  let window = 'contentWindow' in frame ? frame.contentWindow : null;
  let document: Document | null = null;
  try {
    document = ('contentDocument' in frame ? frame.contentDocument : null) ?? window?.document ?? null;
  } catch {
    // the frame has gone to another site by itself
  }
  window ??= document?.defaultView ?? null;
  if (!window && 'getSVGDocument' in frame) window = frame.getSVGDocument()?.defaultView ?? null;
  return { window, document };
}

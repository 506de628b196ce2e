import { CoreUrlUtils } from '@/core/services/url-utils';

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

/** Runs before the page's own scripts: some open a window right away, and the frame page decides what becomes of it. */
const ANNOUNCEMENT = '<script>(parent.kestroFramePage ?? parent).kestroWatch?.(self); document.currentScript.remove()</script>';
/** In bytes. */
const LONGEST_START = 4096;
/**
 * What has to come first in a page: a mark of its encoding, comments, and the document type, without which it is laid out
 * as in old times.
 */
const START = /^(?:ï»¿)?(?:\s|<\?.*?>|<!--.*?-->)*(?:<!doctype[^>]*>\s*)?/is;

/** Has a stored page tell the frame page that it begins. */
export async function announcePage(page: Blob): Promise<Blob> {
  // a character for each byte
  const text = new TextDecoder('latin1').decode(await page.slice(0, LONGEST_START).arrayBuffer());
  const { length } = START.exec(text)![0];
  // else it is in UTF-16, or begins with a novel
  const isReadable = text.startsWith('<', length) && !text.startsWith('<!', length);
  return isReadable ? new Blob([page.slice(0, length), ANNOUNCEMENT, page.slice(length)], { type: page.type }) : page;
}

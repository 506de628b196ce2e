/**
 * Runs before the scripts of the page, as some of them open a window at once, and the frame page has to handle that.
 */
const ANNOUNCEMENT =
  '<script>(parent.kestroFramePage ?? parent).kestroWatch?.(self); document.currentScript.remove()</script>';
/** In bytes. */
const LONGEST_START = 4096;
/**
 * What has to stay at the very start of a page: the mark for its encoding, comments, and the document type. Without a
 * document type at the start, browsers lay the page out by outdated rules.
 */
const START = /^(?:ï»¿)?(?:\s|<\?.*?>|<!--.*?-->)*(?:<!doctype[^>]*>\s*)?/is;

/** Adds a script to a stored page that tells the frame page when the page begins to run. */
export async function announcePage(page: Blob): Promise<Blob> {
  // reads each byte as one character, so that positions in the text are positions in the file
  const text = new TextDecoder('latin1').decode(await page.slice(0, LONGEST_START).arrayBuffer());
  const { length } = START.exec(text)![0];
  // Otherwise the page is encoded in UTF-16, or begins with a comment that is longer than what was read.
  const isReadable = text.startsWith('<', length) && !text.startsWith('<!', length);
  return isReadable ? new Blob([page.slice(0, length), ANNOUNCEMENT, page.slice(length)], { type: page.type }) : page;
}

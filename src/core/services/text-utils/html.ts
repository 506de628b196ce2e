import { escapeForRegex, replaceNewLines } from './texts';

export interface CoreCleanTagsOptions {
  /** Whether the text is put on a single line. */
  singleLine?: boolean;
  /** Whether spaces at both ends are removed. */
  trim?: boolean;
}

// The text has a line break after each of these elements.
const LINE_END =
  /<br\s*\/?>|<\/(?:address|article|blockquote|dd|div|dt|fieldset|figcaption|figure|h[1-6]|li|p|pre|section|td|th|tr)>/gi;
const MEDIA = /<(?:audio|canvas|embed|hr|iframe|img|input|math|object|svg|video)\b/i;
const REFERENCE = /&(?:#\d+|#x[\da-f]+|[a-z][\da-z]*);/gi;
/** Outside of its document, as browsers read the style sheets in documents, and some of those end the app. */
const parser = document.implementation.createHTMLDocument('').createElement('div');
const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Converts HTML to plain text. The result must be escaped before it is used in HTML again. */
export function cleanTags(html?: string | null, { singleLine, trim }: CoreCleanTagsOptions = {}): string {
  let text = html ?? '';
  if (/[<&]/.test(text)) {
    parser.innerHTML = withoutLastBreak(text.replace(LINE_END, '$&\n'));
    text = parser.textContent;
  }
  if (singleLine) text = text.replace(/(?<!\s)\s*[\r\n]\s*/g, ' ');
  return trim ? text.trim() : text;
}

/**
 * Removes the line break after the last element: the first one that only closing tags and blanks follow. They are looked
 * for from the end, as a regular expression would take minutes for a long text.
 */
function withoutLastBreak(html: string): string {
  let end = html.trimEnd().length;
  while (html[end - 1] === '>') {
    const tag = html.lastIndexOf('<', end);
    if (html[tag + 1] !== '/' || html.indexOf('>', tag) !== end - 1) break;
    end = html.slice(0, tag).trimEnd().length;
  }
  const lineBreak = html.indexOf('\n', end);
  return lineBreak < 0 ? html : html.slice(0, lineBreak) + html.slice(lineBreak + 1);
}

/** Removes tags from a text that somebody has typed. A "<" that doesn't begin a tag is kept. */
export function removeTags(text?: string | null): string {
  return (text ?? '').replace(/<\/?[a-z][^<>]*>/gi, '');
}

/** Converts the text of the editor to HTML that keeps its line breaks. */
export function formatHtmlLines(text: string): string {
  return !text || hasHTMLTags(text) ? text : `<p>${replaceNewLines(text, '<br>')}</p>`;
}

/**
 * Escapes the characters that have a special meaning in HTML.
 *
 * @param doubleEncode Whether to escape existing character references, such as "&amp;", once more.
 */
export function escapeHTML(text?: string | number | null, doubleEncode = true): string {
  const pattern = doubleEncode ? /[&<>"']/g : /&(?!(?:#\d+|#x[\da-f]+|[a-z][\da-z]*);)|[<>"']/gi;
  return String(text ?? '').replace(pattern, (character) => ESCAPES[character]);
}

/** Decodes character references, such as "&amp;". Tags are not changed. */
export function decodeHTML(text?: string | number | null): string {
  return String(text ?? '').replace(REFERENCE, (reference) => {
    // a `textarea` takes its content as text, so no tag in it has an effect
    const element = document.createElement('textarea');
    element.innerHTML = reference;
    return element.value;
  });
}

/** Whether HTML has neither text nor media. */
export function htmlIsBlank(html?: string | null): boolean {
  return !html || (!MEDIA.test(html) && !cleanTags(html).trim());
}

export function hasHTMLTags(text: string): boolean {
  const start = text.search(/<\/?[a-z]/i);
  return start >= 0 && text.includes('>', start);
}

/** Counts words as sites do: they are separated by spaces, line breaks and dashes. */
export function countWords(text?: string | null): number {
  return cleanTags(text)
    .split(/[\p{Z}\p{Cc}\u2013\u2014]+/u)
    .filter((word) => !!word).length;
}

/** Marks each occurrence of a text in HTML. */
export function highlightText(html: string, searchText: string): string {
  if (!html || !searchText) return html;

  // Tags and character references are matched first, so that nothing is marked inside them.
  const pattern = new RegExp(`(${escapeForRegex(escapeHTML(searchText, false))})|<[^>]*>|&[#\\w]+;`, 'gi');
  return html.replace(pattern, (part, found?: string) => (found ? `<mark>${found}</mark>` : part));
}

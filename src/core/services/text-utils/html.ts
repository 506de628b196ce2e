import { escapeForRegex, replaceNewLines } from './texts';

export interface CoreCleanTagsOptions {
  /** Whether to put the text on one line. */
  singleLine?: boolean;
  /** Whether to remove blanks around the text. */
  trim?: boolean;
}

// Where one of these ends, another line begins.
const LINE_END = /<br\s*\/?>|<\/(?:address|article|blockquote|dd|div|dt|fieldset|figcaption|figure|h[1-6]|li|p|pre|section|td|th|tr)>/gi;
const MEDIA = /<(?:audio|canvas|embed|hr|iframe|img|input|math|object|svg|video)\b/i;
const REFERENCE = /&(?:#\d+|#x[\da-f]+|[a-z][\da-z]*);/gi;
const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', '\'': '&#39;' };

/** The text of HTML, without tags and with character references decoded: escape it before it becomes HTML again. */
export function cleanTags(html?: string | null, { singleLine, trim }: CoreCleanTagsOptions = {}): string {
  let text = html ?? '';
  if (/[<&]/.test(text)) {
    const lines = text.replace(LINE_END, '$&\n').replace(/\n(?=\s*(?:<\/[^>]*>\s*)*$)/, ''); // none after the last one
    text = new DOMParser().parseFromString(`<body>${lines}`, 'text/html').body.textContent;
  }
  if (singleLine) text = text.replace(/\s*[\r\n]+\s*/g, ' ');
  return trim ? text.trim() : text;
}

/** Plain text that somebody has typed, without the tags in it. A "<" that begins none belongs to the text. */
export function removeTags(text?: string | null): string {
  return (text ?? '').replace(/<\/?[a-z][^<>]*>/gi, '');
}

/** The editor's text as HTML that keeps its lines, ready to be sent. */
export function formatHtmlLines(text: string): string {
  return !text || hasHTMLTags(text) ? text : `<p>${replaceNewLines(text, '<br>')}</p>`;
}

/**
 * Escapes what has a meaning in HTML texts and attributes.
 *
 * @param doubleEncode Whether to escape character references, too.
 */
export function escapeHTML(text?: string | number | null, doubleEncode = true): string {
  const pattern = doubleEncode ? /[&<>"']/g : /&(?!(?:#\d+|#x[\da-f]+|[a-z][\da-z]*);)|[<>"']/gi;
  return String(text ?? '').replace(pattern, (character) => ESCAPES[character]);
}

/** Decodes character references and leaves tags alone. */
export function decodeHTML(text?: string | number | null): string {
  return String(text ?? '').replace(REFERENCE, (reference) => {
    const element = document.createElement('textarea'); // its content is text, whatever it is
    element.innerHTML = reference;
    return element.value;
  });
}

/** Whether the HTML shows neither text nor media. */
export function htmlIsBlank(html?: string | null): boolean {
  return !html || !MEDIA.test(html) && !cleanTags(html).trim();
}

export function hasHTMLTags(text: string): boolean {
  return /<\/?[a-z][^>]*>/i.test(text);
}

/** Counts as sites do: words are separated by blanks, line ends and dashes between words. */
export function countWords(text?: string | null): number {
  return cleanTags(text).split(/[\p{Z}\p{Cc}\u2013\u2014]+/u).filter((word) => !!word).length;
}

/** Marks each occurrence of a text in HTML. */
export function highlightText(html: string, searchText: string): string {
  if (!html || !searchText) return html;

  // tags and character references are passed over as a whole
  const pattern = new RegExp(`(${escapeForRegex(escapeHTML(searchText, false))})|<[^>]*>|&[#\\w]+;`, 'gi');
  return html.replace(pattern, (part, found?: string) => found ? `<mark>${found}</mark>` : part);
}

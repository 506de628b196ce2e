import { fill, isEmpty, serialise } from './editable-html';

/**
 * Whether the user has not changed a text. The editor may write the same text with other HTML, which must not count as
 * a change. Forms use this to find out whether to ask before they are left.
 *
 * @param isPlain Whether it is no HTML: then nothing in it is a tag.
 */
export function isSameText(before?: string | null, now?: string | null, isPlain = false): boolean {
  return (before ?? '') === (now ?? '') || (!isPlain && rewrite(before) === rewrite(now));
}

/** The text as the editor writes it. */
function rewrite(html?: string | null): string {
  const area = document.implementation.createHTMLDocument('').createElement('div'); // in this document, nothing loads
  fill(area, html);
  return isEmpty(area) ? '' : serialise(area);
}

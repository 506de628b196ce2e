import { fill, isEmpty, serialise } from './editable-html';

/**
 * Whether the user has left a text as it was. The editor has its own way of writing HTML: what it makes of a text by itself is no change, so
 * forms that ask before they are left compare with this.
 */
export function isSameText(before?: string | null, now?: string | null): boolean {
  return (before ?? '') === (now ?? '') || rewrite(before) === rewrite(now);
}

/** The text as the editor gives it back. */
function rewrite(html?: string | null): string {
  const area = document.implementation.createHTMLDocument('').createElement('div'); // nothing in it loads
  fill(area, html);
  return isEmpty(area) ? '' : serialise(area);
}

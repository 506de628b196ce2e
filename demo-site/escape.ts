/** Makes a text safe for use in HTML. */
export const escape = (text = ''): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');

const LANGUAGE_PART = /&lt;span lang=&quot;([\w-]+)&quot; class=&quot;multilang&quot;&gt;(.*?)&lt;\/span&gt;/g;

/**
 * A name as sites answer it. They store what was typed, and answer HTML, in which only the parts for the readers of
 * each language remain markup. Names of people, files and tags are answered as they were typed.
 */
export const toHtml = (name?: string): string =>
  escape(name).replace(LANGUAGE_PART, '<span lang="$1" class="multilang">$2</span>');

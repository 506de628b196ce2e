/**
 * What the site would show of a page after a change. Links to other pages and the table of contents come with its next
 * answer.
 *
 * @param html What it has shown until now.
 * @param text The new text of the page or, if one is given, of a section.
 */
export function applyEdit(html: string, text: string, section?: string): string {
  if (!section) return text;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const link = [...body.querySelectorAll('.wiki_edit_section')].find(
    (one) => new URLSearchParams(one.getAttribute('href')?.split('?')[1]).get('section') === section,
  );
  const heading = link?.closest('h1, h2, h3, h4, h5, h6');
  if (!heading) return html;
  const isNextSection = ({ nodeName }: Node): boolean => /^H\d$/.test(nodeName) && nodeName <= heading.nodeName;
  while (heading.nextSibling && !isNextSection(heading.nextSibling)) heading.nextSibling.remove();
  heading.outerHTML = text;
  return body.innerHTML;
}

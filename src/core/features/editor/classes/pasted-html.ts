// What comes from other programs keeps its meaning, and leaves its looks behind.

/** Elements that stay, and the attributes that they keep. */
const KEPT: Record<string, string[]> = {
  ...Object.fromEntries(
    'p br hr h1 h2 h3 h4 h5 h6 ul li blockquote pre code b strong i em u s del sub sup table caption thead tbody tfoot tr'.split(' ').map((tag) => [tag, []]),
  ),
  ol: ['start'], a: ['href'], img: ['src', 'alt'], td: ['colspan', 'rowspan'], th: ['colspan', 'rowspan', 'scope'],
};

/** Elements of which nothing is text. */
const DROPPED = 'head, title, style, script, noscript, template, meta, link, base, iframe, object, embed, svg, form, button, input, select, textarea';

const LINK = /^(?:https?|mailto|tel):/i;
const PICTURE = /^https?:/i;

/** The pasted text as the site may have it. `hasLostPictures` tells of those that only the other program can show. */
export function cleanPasted(html: string): { html: string; hasLostPictures: boolean } {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  let hasLostPictures = false;
  // a form's own `remove` may be one of its fields
  body.querySelectorAll(DROPPED).forEach((element) => Element.prototype.remove.call(element));
  for (const element of Array.from(body.querySelectorAll<HTMLElement>('*')).reverse()) { // from the inside out
    const { localName, style: { fontWeight, fontStyle } } = element;
    if (localName === 'img' && !PICTURE.test(element.getAttribute('src') ?? '')) {
      hasLostPictures = true;
      element.remove();
      continue;
    }
    const isLink = localName !== 'a' || LINK.test(element.getAttribute('href') ?? '');
    const isPlain = (localName === 'b' && fontWeight === 'normal') || !Object.hasOwn(KEPT, localName) || !isLink;
    if (!isPlain) {
      for (const { name } of Array.from(element.attributes)) if (!KEPT[localName].includes(name)) element.removeAttribute(name);
      continue;
    }
    if (localName === 'span') { // some programs write bold and italic only as a style
      if (Number(fontWeight) >= 600 || fontWeight === 'bold') wrapContent(element, 'strong');
      if (fontStyle === 'italic') wrapContent(element, 'em');
    }
    if (localName === 'div' && element.textContent?.trim() && !element.querySelector('p, ul, ol, table, h1, h2, h3, h4, h5, h6')) wrapContent(element, 'p');
    element.replaceWith(...element.childNodes);
  }
  return { html: body.innerHTML.trim(), hasLostPictures };
}

function wrapContent(element: Element, tag: string): void {
  const wrapper = element.ownerDocument.createElement(tag);
  wrapper.append(...element.childNodes);
  element.append(wrapper);
}

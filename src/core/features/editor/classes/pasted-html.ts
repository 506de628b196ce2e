// Cleans text that was copied from other programs. Its structure is kept, but not its look.
import { CoreUrlUtils } from '@/core/services/url-utils';

/** The elements that are kept, with their allowed attributes. */
const KEPT: Record<string, string[]> = {
  ...Object.fromEntries(
    'p br hr h1 h2 h3 h4 h5 h6 ul li blockquote pre code b strong i em u s del sub sup table caption thead tbody tfoot tr'
      .split(' ')
      .map((tag) => [tag, []]),
  ),
  ol: ['start'],
  a: ['href'],
  img: ['src', 'alt'],
  td: ['colspan', 'rowspan'],
  th: ['colspan', 'rowspan', 'scope'],
};

/** Elements whose content is not part of the text. */
const DROPPED =
  'head, title, style, script, noscript, template, meta, link, base, iframe, object, embed, svg, form, button, input, select, textarea';

const LINK = /^(?:https?|mailto|tel):/i;
const PICTURE = /^https?:/i;

/**
 * An address as others can use it. In a text that was copied from the app, those of files have the user's token, and
 * downloaded files have addresses of this device.
 */
function toPublicAddress(element: Element, name: string): string {
  const address = element.getAttribute(name) ?? '';
  return CoreUrlUtils.isLocalFileUrl(address) ? '' : CoreUrlUtils.unfixPluginfileURL(address);
}

/**
 * The pasted text as the site accepts it. `hasLostPictures` is true if it had pictures that can only be read by the
 * other program.
 */
export function cleanPasted(html: string): { html: string; hasLostPictures: boolean } {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  let hasLostPictures = false;
  // `remove` is called in this way because a field with that name can replace the method of its form.
  body.querySelectorAll(DROPPED).forEach((element) => Element.prototype.remove.call(element));
  // the innermost elements come first, as they are moved out of the elements that are removed
  for (const element of Array.from(body.querySelectorAll<HTMLElement>('*')).reverse()) {
    for (const name of ['href', 'src'])
      if (element.hasAttribute(name)) element.setAttribute(name, toPublicAddress(element, name));
    const {
      localName,
      style: { fontWeight, fontStyle },
    } = element;
    if (localName === 'img' && !PICTURE.test(element.getAttribute('src') ?? '')) {
      hasLostPictures = true;
      element.remove();
      continue;
    }
    const isLink = localName !== 'a' || LINK.test(element.getAttribute('href') ?? '');
    const isPlain = (localName === 'b' && fontWeight === 'normal') || !Object.hasOwn(KEPT, localName) || !isLink;
    if (!isPlain) {
      for (const { name } of Array.from(element.attributes))
        if (!KEPT[localName].includes(name)) element.removeAttribute(name);
      continue;
    }
    // some programs use styles for bold and italic text, and not elements
    if (localName === 'span') {
      if (Number(fontWeight) >= 600 || fontWeight === 'bold') wrapContent(element, 'strong');
      if (fontStyle === 'italic') wrapContent(element, 'em');
    }
    if (
      localName === 'div' &&
      element.textContent?.trim() &&
      !element.querySelector('p, ul, ol, table, h1, h2, h3, h4, h5, h6')
    )
      wrapContent(element, 'p');
    element.replaceWith(...element.childNodes);
  }
  return { html: body.innerHTML.trim(), hasLostPictures };
}

function wrapContent(element: Element, tag: string): void {
  const wrapper = element.ownerDocument.createElement(tag);
  wrapper.append(...element.childNodes);
  element.append(wrapper);
}

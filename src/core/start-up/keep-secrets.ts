import { CoreUrlUtils } from '@/core/services/url-utils';
import { withoutSecrets } from '@/core/services/url-utils/secrets';

const ADDRESSES = ['src', 'href', 'poster'];

/** Elements that belong to what is copied if all of it stands in one of them. */
const KEPT_AROUND =
  'a, b, code, em, h1, h2, h3, h4, h5, i, ol, pre, span, strong, table, tbody, tfoot, thead, tr, u, ul';

/** A document in which nothing loads. */
const inertDocument = document.implementation.createHTMLDocument('');

/**
 * Pictures of a site are loaded with the user's token, or from the device. When somebody copies them, or drags them into
 * an answer or a mail, others must get an address that they can use, and never the token.
 */
export function keepSecrets(): void {
  document.addEventListener('dragstart', ({ dataTransfer }) => {
    const addresses = new Map<string, string>();
    const html = dataTransfer?.getData('text/html') ?? '';
    if (hasOwnAddresses(html)) dataTransfer!.setData('text/html', toPublic(html, addresses));
    for (const type of dataTransfer?.types ?? []) {
      const text = dataTransfer!.getData(type);
      const harmless = withoutSecrets(addresses.get(text) ?? text);
      if (harmless !== text) dataTransfer!.setData(type, harmless);
    }
  });
  for (const type of ['copy', 'cut'] as const) document.addEventListener(type, copy);
}

/** Browsers don't tell what they are going to copy. So this copies the text itself if it has such addresses. */
function copy(event: ClipboardEvent): void {
  const selection = document.getSelection();
  if (event.defaultPrevented || !event.clipboardData || !selection || selection.isCollapsed) return;
  // fields have a selection of their own, and some browsers keep that of the page meanwhile
  if (event.target instanceof Element && event.target.matches('input, textarea')) return;
  const { html, hasSecrets } = read(selection.getRangeAt(0));
  if (!hasSecrets) return;

  event.preventDefault();
  event.clipboardData.setData('text/html', toPublic(html));
  // browsers also copy common spaces in place of those that keep their width
  event.clipboardData.setData('text/plain', withoutSecrets(selection.toString().replaceAll('\u00a0', ' ')));
  if (event.type === 'cut') document.execCommand('delete');
}

/** Reads the selected text as browsers do: without what can't be selected, and with the list or link in which it stands. */
function read(range: Range): { html: string; hasSecrets: boolean } {
  const { commonAncestorContainer: root } = range;
  let around = root instanceof Element ? root : root.parentElement;
  const text = inertDocument.createElement('div');
  text.append(range.cloneContents());
  const selected = Array.from(around?.querySelectorAll('*') ?? []).filter((element) => range.intersectsNode(element));
  text.querySelectorAll('*').forEach((element, index) => {
    const { display, userSelect } = getComputedStyle(selected[index]);
    if (display === 'none' || userSelect === 'none') element.remove();
  });

  let hasSecrets = hasOwnAddresses(text.innerHTML);
  for (let isKept = true; around; around = around.parentElement) {
    const copied = inertDocument.importNode(around);
    // browsers may also copy the styles of elements around the text
    hasSecrets ||= hasOwnAddresses(copied.outerHTML);
    isKept &&= around.matches(KEPT_AROUND);
    if (!isKept) continue;
    copied.append(...text.childNodes);
    text.append(copied);
  }
  return { html: text.innerHTML.replaceAll('<!---->', ''), hasSecrets }; // Angular marks places in the page with them
}

function hasOwnAddresses(html: string): boolean {
  return html.includes('data-original-') || withoutSecrets(html) !== html;
}

/** @param addresses Gets the new address for each one that was shown. */
function toPublic(html: string, addresses = new Map<string, string>()): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html'); // here, nothing loads
  for (const element of body.querySelectorAll<HTMLElement>('*')) {
    for (const name of ADDRESSES) {
      const shown = element.getAttribute(name);
      const original = element.getAttribute(`data-original-${name}`);
      element.removeAttribute(`data-original-${name}`);
      if (shown === null) continue;
      const address = CoreUrlUtils.unfixPluginfileURL(original ?? shown);
      element.setAttribute(name, address);
      addresses.set(shown, address);
    }
  }
  return withoutSecrets(body.innerHTML); // addresses also stand in styles
}

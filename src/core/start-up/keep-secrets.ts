import { CoreUrlUtils } from '@/core/services/url-utils';
import { withoutSecrets } from '@/core/services/url-utils/secrets';

const ADDRESSES = ['src', 'href', 'poster'];

/**
 * Pictures of a site are loaded with the user's token, or from the device. When somebody copies them, or drags them into
 * an answer or a mail, others must get an address that they can use, and never the token.
 */
export function keepSecrets(): void {
  document.addEventListener('dragstart', ({ dataTransfer }) => {
    const addresses = new Map<string, string>();
    const html = dataTransfer?.getData('text/html') ?? '';
    if (hasOwnAddresses(html)) dataTransfer!.setData('text/html', toPublic(html, addresses));
    for (const type of ['text/uri-list', 'text/plain']) {
      const text = dataTransfer?.getData(type) ?? '';
      const harmless = withoutSecrets(addresses.get(text) ?? text);
      if (harmless !== text) dataTransfer!.setData(type, harmless);
    }
  });
  for (const type of ['copy', 'cut'] as const) document.addEventListener(type, copy);
}

/** Browsers don't tell what they are going to copy. So this copies the text itself if it has such addresses. */
function copy(event: ClipboardEvent): void {
  const selection = document.getSelection();
  if (event.defaultPrevented || !event.clipboardData || !selection?.rangeCount) return;
  // fields have a selection of their own, and some browsers keep that of the page meanwhile
  if (event.target instanceof Element && event.target.matches('input, textarea')) return;
  const copied = document.createElement('div');
  copied.append(selection.getRangeAt(0).cloneContents());
  const html = copied.innerHTML;
  if (!hasOwnAddresses(html)) return;

  event.preventDefault();
  event.clipboardData.setData('text/html', toPublic(html));
  event.clipboardData.setData('text/plain', selection.toString());
  if (event.type === 'cut') document.execCommand('delete');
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

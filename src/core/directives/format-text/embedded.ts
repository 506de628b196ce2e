import { fileNameOf, isForeignPdf } from '@/core/services/iframe-utils/frames';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

/** What no browser plays any more. */
const PLUGIN = /flash|java|director|silverlight/i;
/** What else shows a file, by its group of types. */
const MEDIA: Record<string, string> = { web_image: 'img', web_audio: 'audio', web_video: 'video' };
const KEPT = ['class', 'height', 'id', 'style', 'title', 'width'];

/**
 * Shows what a text embeds in elements of other kinds. A page in an `object` could take the place of the app, which lets none load; and
 * the frames of a text, which can't, don't show PDF files of other servers.
 */
export function replaceEmbedded(container: HTMLElement): void {
  for (const element of container.querySelectorAll('object, embed')) {
    if (container.contains(element)) element.replaceWith(...toHarmless(element)); // else it stood in case that the one around it fails
  }
  for (const frame of container.querySelectorAll('iframe')) {
    if (isForeignPdf(frame.src)) frame.replaceWith(createBrowserButton(frame.src));
  }
}

function toHarmless(element: Element): Node[] {
  const url = element.getAttribute('data') ?? element.getAttribute('src');
  const type = element.getAttribute('type') ?? '';
  if (!url || PLUGIN.test(type)) return [...element.childNodes]; // what the page has for browsers that can't show it

  const extension = CoreMimetypeUtils.getExtension(type, url) ?? CoreMimetypeUtils.guessExtensionFromUrl(url);
  const group = Object.keys(MEDIA).find((name) => CoreMimetypeUtils.isExtensionInGroup(extension, [name]));
  const shown = element.ownerDocument.createElement(group ? MEDIA[group] : 'iframe'); // of the same document, where nothing loads yet
  for (const name of KEPT) if (element.hasAttribute(name)) shown.setAttribute(name, element.getAttribute(name)!);
  shown.toggleAttribute('controls', shown instanceof HTMLMediaElement);
  shown.setAttribute('src', url);
  return [shown];
}

function createBrowserButton(url: string): HTMLElement {
  const button = document.createElement('button');
  const textContent = Translate.instant('core.openmodinbrowser', { $a: fileNameOf(url) });
  Object.assign(button, { type: 'button', className: 'btn', textContent });
  button.addEventListener('click', () => void CoreUtils.openInBrowser(url));
  return button;
}

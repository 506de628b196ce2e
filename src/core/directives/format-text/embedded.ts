import { fileNameOf, isForeignPdf } from '@/core/services/iframe-utils/frames';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

/** Types of files that needed a browser plugin, which no browser supports any more. */
const PLUGIN = /flash|java|director|silverlight/i;
/** The elements that show other types of files, by group of types. */
const MEDIA: Record<string, string> = { web_image: 'img', web_audio: 'audio', web_video: 'video' };
const KEPT = ['class', 'height', 'id', 'style', 'title', 'width'];

/**
 * Replaces `object` and `embed` elements by others. A page in an `object` could replace the whole app, so the app
 * doesn't let any load. Also replaces frames with PDF files of other servers, which they can't show.
 */
export function replaceEmbedded(container: HTMLElement): void {
  for (const element of container.querySelectorAll('object, embed')) {
    // elements inside another `object` are only meant for browsers that can't show that one, and are gone by now
    if (container.contains(element)) element.replaceWith(...toHarmless(element));
  }
  for (const frame of container.querySelectorAll('iframe')) {
    if (isForeignPdf(frame.src)) frame.replaceWith(createBrowserButton(frame.src));
  }
}

function toHarmless(element: Element): Node[] {
  const url = element.getAttribute('data') ?? element.getAttribute('src');
  const type = element.getAttribute('type') ?? '';
  // the content of the element, which is meant for browsers that can't show the file
  if (!url || PLUGIN.test(type)) return [...element.childNodes];

  const extension = CoreMimetypeUtils.getExtension(type, url) ?? CoreMimetypeUtils.guessExtensionFromUrl(url);
  const group = Object.keys(MEDIA).find((name) => CoreMimetypeUtils.isExtensionInGroup(extension, [name]));
  // created in the document of the text, where nothing loads yet
  const shown = element.ownerDocument.createElement(group ? MEDIA[group] : 'iframe');
  for (const name of KEPT) if (element.hasAttribute(name)) shown.setAttribute(name, element.getAttribute(name)!);
  shown.toggleAttribute('controls', shown instanceof HTMLMediaElement);
  shown.setAttribute('src', url);
  return [shown];
}

/** A button that opens a page or file in the browser, in place of a frame that can't show it. */
export function createBrowserButton(url: string): HTMLElement {
  const button = document.createElement('button');
  const textContent = isForeignPdf(url)
    ? Translate.instant('core.openmodinbrowser', { $a: fileNameOf(url) })
    : Translate.instant('core.openinbrowser');
  Object.assign(button, { type: 'button', className: 'btn', textContent });
  button.addEventListener('click', () => void CoreUtils.openInBrowser(url));
  return button;
}

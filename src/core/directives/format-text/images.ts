import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreDom } from '@/core/singletons/dom';

/** How the site's editor places an image in its line. */
const ALIGNMENTS = ['right', 'left', 'text-top', 'middle', 'text-bottom'].map((place) => `vela_image_button_${place}`);

/** Puts an image into a wrapper that lies where the image did, and gives it the size that it was meant to have. */
export function adaptImage(image: HTMLImageElement): void {
  const [, size, unit] = /^\s*(\d+(?:\.\d+)?)(%?)\s*$/.exec(image.getAttribute('width') ?? '') ?? [];
  if (size) image.style.width = size + (unit || 'px');

  const wrapper = document.createElement('span');
  wrapper.className = 'core-adapted-img-container';
  wrapper.style.cssFloat = image.style.cssFloat;
  if (image.style.width.endsWith('%')) wrapper.style.width = image.style.width; // it would be a share of the image's own width
  const alignment = ALIGNMENTS.find((name) => image.classList.contains(name));
  if (alignment) wrapper.classList.add(alignment);
  CoreDomUtils.wrapElement(image, wrapper);
  if (!size) image.addEventListener('load', () => void makeRoom(image, wrapper));
}

/** A drawing without a size of its own takes the room there is. A wrapper that is as wide as its content would give it none. */
async function makeRoom(image: HTMLImageElement, wrapper: HTMLElement): Promise<void> {
  await CoreDom.waitToBeInDOM(image);
  if (!image.offsetWidth && image.checkVisibility()) wrapper.style.width = '100%';
}

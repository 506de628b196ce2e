import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreDom } from '@/core/singletons/dom';

/** The classes with which the site's editor places an image in its line. */
const ALIGNMENTS = ['right', 'left', 'text-top', 'middle', 'text-bottom'].map((place) => `vela_image_button_${place}`);

/**
 * Puts an image into a wrapper that has the same place in the text, and gives the image the size that its attributes
 * set.
 */
export function adaptImage(image: HTMLImageElement): void {
  const [, size, unit] = /^\s*(\d+(?:\.\d+)?)(%?)\s*$/.exec(image.getAttribute('width') ?? '') ?? [];
  if (size) image.style.width = size + (unit || 'px');

  const wrapper = document.createElement('span');
  wrapper.className = 'core-adapted-img-container';
  wrapper.style.cssFloat = image.style.cssFloat;
  // the percentage is meant of the width of the text, and not of the wrapper, which is as wide as the image
  if (image.style.width.endsWith('%')) wrapper.style.width = image.style.width;
  const alignment = ALIGNMENTS.find((name) => image.classList.contains(name));
  if (alignment) wrapper.classList.add(alignment);
  CoreDomUtils.wrapElement(image, wrapper);
  if (!size) image.addEventListener('load', () => void makeRoom(image, wrapper));
}

/**
 * An SVG image without a size is as wide as the element around it. The wrapper is only as wide as the image, so both
 * would have no width.
 */
async function makeRoom(image: HTMLImageElement, wrapper: HTMLElement): Promise<void> {
  await CoreDom.waitToBeInDOM(image);
  if (!image.offsetWidth && image.checkVisibility()) wrapper.style.width = '100%';
}

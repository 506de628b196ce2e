import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { getIconSrcByName } from '../icon';

/** With its style, as the build finds the icons that devices need without a connection by such names. */
const ICON = 'fas-up-right-and-down-left-from-center';

/** The component to which the images belong. */
interface ImageOwner {
  component?: string;
  componentId?: string | number;
}

/** Adds a button to each image that is too large for the page. It opens the image in its full size. */
export async function addFullImageButtons(
  element: HTMLElement,
  attached: () => Promise<void>,
  owner: ImageOwner,
): Promise<void> {
  const images = element.querySelectorAll<HTMLImageElement>('.core-adapted-img-container > img');
  if (!images.length) return;

  await attached();
  const availableWidth = await getWidth(element);
  for (const image of images) {
    if (image.closest('a')) continue;
    const addWhereNeeded = async (): Promise<void> => {
      const width = givenWidth(image) || (await CoreDomUtils.getImageSize(image)).width;
      if (width > availableWidth) addButton(image, owner);
    };
    if (givenWidth(image) || image.naturalWidth) void addWhereNeeded();
    // on a slow line, the image has not loaded yet
    else image.addEventListener('load', () => void addWhereNeeded(), { once: true });
  }
}

/** The width that the text sets for an image; 0 if it doesn't set any. */
const givenWidth = (image: HTMLImageElement): number => Number(image.getAttribute('width'));

/** The available width for an element. An empty or inline element has no width itself. */
async function getWidth(element: HTMLElement): Promise<number> {
  let width = element.getBoundingClientRect().width;
  if (!width) {
    const { display } = element.style;
    element.style.display = 'inline-block';
    await CoreUtils.nextTick();
    width = element.getBoundingClientRect().width;
    element.style.display = display;
  }

  for (let parent = element.parentElement; !width && parent; parent = parent.parentElement) {
    const style = getComputedStyle(parent);
    width =
      parent.getBoundingClientRect().width -
      CoreDomUtils.getComputedStyleMeasure(style, 'paddingLeft') -
      CoreDomUtils.getComputedStyleMeasure(style, 'paddingRight');
  }
  return width > 0 && width < window.innerWidth ? width : window.innerWidth;
}

function addButton(image: HTMLImageElement, { component, componentId }: ImageOwner): void {
  const button = document.createElement('button');
  const icon = document.createElement('ion-icon');
  button.type = 'button';
  button.className = 'core-image-viewer-icon hidden';
  button.setAttribute('aria-label', Translate.instant('core.openfullimage'));
  icon.setAttribute('name', ICON);
  icon.setAttribute('src', getIconSrcByName(ICON)!);
  icon.setAttribute('aria-hidden', 'true');
  button.append(icon);

  button.addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    const url = image.getAttribute('data-original-src') || image.src;
    void CoreDomUtils.viewImage(url, image.getAttribute('alt'), component, componentId);
  });
  const show = (): void => button.classList.remove('hidden');
  if (image.complete && image.naturalWidth) show();
  else image.addEventListener('load', show, { once: true });
  image.after(button);
}

/*
 * Points the pictures of an editor area to the sources that the file pool gives, and keeps each
 * written address in an attribute from which `serialise` restores it.
 */
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { ORIGINAL_SOURCE } from './editable-html';

/** Shows the downloaded copies of a text's pictures, and downloads the others. */
export class LocalPictures {
  private readonly seen = new WeakSet<HTMLImageElement>();

  async show(area: HTMLElement, component?: string, componentId?: number | string): Promise<void> {
    const images = Array.from(area.querySelectorAll<HTMLImageElement>(`img:not([${ORIGINAL_SOURCE}])`));
    await Promise.all(images.map((image) => this.showPicture(image, component, componentId)));
  }

  private async showPicture(image: HTMLImageElement, component?: string, componentId?: number | string): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const written = image.getAttribute('src');
    const { src } = image;
    if (!site || this.seen.has(image) || !written || !CoreUrlUtils.isDownloadableUrl(src)) return;
    if (!site.canDownloadFiles() && site.isSitePluginFileUrl(src)) return;

    // Marked before the wait, so that another call of `show` meanwhile doesn't ask for the same
    // picture again. One that failed isn't tried again either.
    this.seen.add(image);
    const source = await CoreFilepool.getSrcByUrl(site.getId(), src, component, componentId).catch(() => undefined);
    if (!source || source === written) return; // the picture keeps its address
    // The address as it was written, since `image.src` gives the resolved one and the saved text
    // would then differ.
    image.setAttribute(ORIGINAL_SOURCE, written);
    image.src = source;
  }
}

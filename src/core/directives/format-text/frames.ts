import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { keepOthersSessionAway } from '@/core/services/iframe-utils/frames';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { createBrowserButton } from './embedded';
import type { FormatTextSettings } from './settings';

/**
 * Prepares a frame: pages of the site open with the user logged in, and for a Vimeo video, only the player is shown.
 *
 * @param attached Waits until the frame is in the page.
 */
export async function treatIframe(
  frame: HTMLIFrameElement,
  { site }: FormatTextSettings,
  attached: () => Promise<void>,
): Promise<void> {
  frame.classList.add('core-media-adapt-width');
  const { src } = frame;
  const currentSite = CoreSites.getCurrentSite();
  if (CoreIframeUtils.shouldDisplayHelpForUrl(src)) addHelpButton(frame);

  if (src && currentSite?.containsUrl(src)) {
    // without this, the frame would load the page and ask for a password
    frame.removeAttribute('src');
    let url: string;
    do {
      await attached();
      url = await CoreIframeUtils.getAutoLoginUrlForIframe(frame, src);
    } while (!frame.isConnected); // it has left the page meanwhile, and needs an address when it comes back
    if (!keepOthersSessionAway(frame, url)) return frame.replaceWith(createBrowserButton(src));
    await load(frame, url);
  } else {
    const playerUrl = site && src && CoreUrl.getVimeoPlayerUrl(src, site);
    if (playerUrl) await loadVimeoPlayer(frame, playerUrl, !site.isVersionGreaterEqualThan('3.7'), attached);
    else await CoreIframeUtils.fixIframeCookies(src);
  }
  CoreIframeUtils.treatFrame(frame, false);
}

async function load(frame: HTMLIFrameElement, url: string): Promise<void> {
  await CoreIframeUtils.fixIframeCookies(url);
  frame.src = url;
}

/** @param needsSize Whether the player is a page of the site, which needs the size in its address. */
async function loadVimeoPlayer(
  frame: HTMLIFrameElement,
  url: string,
  needsSize: boolean,
  attached: () => Promise<void>,
): Promise<void> {
  // the usual page of a Vimeo video can't be shown in a frame
  frame.removeAttribute('src');
  await attached();

  const box = frame.getBoundingClientRect();
  const width = frame.getAttribute('width') || Math.round(box.width) || window.innerWidth;
  const height = frame.getAttribute('height') || Math.round(box.height) || width;
  frame.setAttribute('width', String(width));
  frame.setAttribute('height', String(height));
  if (frame.parentElement?.classList.contains('embed-responsive'))
    frame.addEventListener('load', () => fillFrame(frame));
  await load(frame, needsSize ? `${url}&width=${width}&height=${height}` : url);
}

/** The player may be a frame inside this frame. This gives it the full size. */
function fillFrame(frame: HTMLIFrameElement): void {
  // null when the page belongs to another site
  const page = frame.contentDocument;
  const style = page?.createElement('style');
  if (!page || !style) return;
  style.textContent = 'iframe {width: 100%;height: 100%;}';
  page.head.append(style);
}

function addHelpButton(frame: HTMLIFrameElement): void {
  const block = document.createElement('div');
  const button = document.createElement('ion-button');
  block.className = 'ion-text-center ion-text-wrap';
  button.fill = 'clear';
  button.className = 'core-iframe-help core-button-as-link';
  button.setAttribute('aria-haspopup', 'dialog');
  button.textContent = Translate.instant('core.iframehelp');
  button.addEventListener('click', () => CoreIframeUtils.openIframeHelpModal());
  block.append(button);
  frame.after(block);
}

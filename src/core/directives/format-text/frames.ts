import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import type { FormatTextSettings } from './settings';

/**
 * Prepares a frame: logs the user in on pages of the site, and gives a video the page that is only its player.
 *
 * @param attached Waits until the frame is on the page.
 */
export async function treatIframe(frame: HTMLIFrameElement, { site }: FormatTextSettings, attached: () => Promise<void>): Promise<void> {
  frame.classList.add('core-media-adapt-width');
  const { src } = frame;
  const currentSite = CoreSites.getCurrentSite();
  if (CoreIframeUtils.shouldDisplayHelpForUrl(src)) addHelpButton(frame);

  if (src && currentSite?.containsUrl(src)) {
    frame.removeAttribute('src'); // it would load, and ask for a password
    await load(frame, await CoreIframeUtils.getAutoLoginUrlForIframe(frame, src));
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

/** @param needsSize Whether the player belongs to the site, and has to be told how large it is. */
async function loadVimeoPlayer(frame: HTMLIFrameElement, url: string, needsSize: boolean, attached: () => Promise<void>): Promise<void> {
  frame.removeAttribute('src'); // Vimeo's own page refuses to be in a frame
  await attached();

  const box = frame.getBoundingClientRect();
  const width = frame.getAttribute('width') || Math.round(box.width) || window.innerWidth;
  const height = frame.getAttribute('height') || Math.round(box.height) || width;
  frame.setAttribute('width', String(width));
  frame.setAttribute('height', String(height));
  if (frame.parentElement?.classList.contains('embed-responsive')) frame.addEventListener('load', () => fillFrame(frame));
  await load(frame, needsSize ? `${url}&width=${width}&height=${height}` : url);
}

/** Lets a player that is a frame in the frame have all the room. */
function fillFrame(frame: HTMLIFrameElement): void {
  const page = frame.contentDocument; // none when the page is of another origin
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

const START_TIME = '#t=0.001';

/** Prepares an audio or video element, before its files are looked up. */
export function treatMedia(media: HTMLMediaElement): void {
  media.classList.add('core-media-adapt-width');
  const controls = (media.getAttribute('controlsList') ?? '').split(/\s+/).filter((token) => token);
  if (!controls.includes('nodownload')) media.setAttribute('controlsList', [...controls, 'nodownload'].join(' '));
  media.addEventListener('click', (event) => event.stopPropagation());

  if (media instanceof HTMLVideoElement && !media.getAttribute('poster')) {
    [media, ...media.querySelectorAll('source')].forEach(showFirstFrame);
  }
}

/** A web view shows nothing of a video that has no poster, unless a moment of it is asked for. */
function showFirstFrame(element: Element): void {
  const src = element.getAttribute('src');
  if (src && !/#t=\d/.test(src)) element.setAttribute('src', src + START_TIME);
}

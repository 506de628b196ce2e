const START_TIME = '#t=0.001';

/** Prepares an audio or video element before the addresses of its files are replaced. */
export function treatMedia(media: HTMLMediaElement): void {
  media.classList.add('core-media-adapt-width');
  const controls = (media.getAttribute('controlsList') ?? '').split(/\s+/).filter((token) => token);
  if (!controls.includes('nodownload')) media.setAttribute('controlsList', [...controls, 'nodownload'].join(' '));
  media.addEventListener('click', (event) => event.stopPropagation());

  if (media instanceof HTMLVideoElement && !media.getAttribute('poster')) {
    [media, ...media.querySelectorAll('source')].forEach(showFirstFrame);
  }
}

/**
 * Without a poster, web views show nothing until a video is played. With a time in the address, they show the picture
 * at that time.
 */
function showFirstFrame(element: Element): void {
  const src = element.getAttribute('src');
  if (src && !/#t=\d/.test(src)) element.setAttribute('src', src + START_TIME);
}

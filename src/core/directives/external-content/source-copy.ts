import { CorePlatform } from '@/core/services/platform';

/** Whether a video or sound has been played already. */
export function hasStarted(media: HTMLMediaElement): boolean {
  return !media.paused || media.played.length > 0;
}

/**
 * A copy of a `<source>` element, which holds the address that the player loads. The original has an address that the
 * browser doesn't load.
 */
export class SourceCopy {
  private copy?: HTMLSourceElement;

  constructor(private readonly source: HTMLSourceElement) {}

  show(url: string): void {
    const { copy: former, source } = this;
    const copy = (this.copy = document.createElement('source'));
    const type = source.getAttribute('type');
    // Android only plays these files with the type "video/mp4"
    if (type) copy.type = CorePlatform.isAndroid() && type === 'video/quicktime' ? 'video/mp4' : type;
    copy.src = url;
    if (!former?.isConnected) {
      former?.remove();
      source.before(copy);
      return;
    }

    former.replaceWith(copy);
    const media = source.closest<HTMLMediaElement>('video, audio');
    // the player has already chosen a source, and has to choose again
    if (media && !hasStarted(media)) media.load();
  }
}

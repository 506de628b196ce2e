import { CorePlatform } from '@/core/services/platform';

/** Whether a player has shown anything yet. */
export function hasStarted(media: HTMLMediaElement): boolean {
  return !media.paused || media.played.length > 0;
}

/** The source element through which a player gets the address of another one, which has none that it would load. */
export class SourceCopy {
  private copy?: HTMLSourceElement;

  constructor(private readonly source: HTMLSourceElement) {}

  show(url: string): void {
    const { copy: former, source } = this;
    const copy = this.copy = document.createElement('source');
    const type = source.getAttribute('type');
    if (type) copy.type = CorePlatform.isAndroid() && type === 'video/quicktime' ? 'video/mp4' : type; // Android plays it under that name
    copy.src = url;
    if (!former?.isConnected) {
      former?.remove();
      source.before(copy);
      return;
    }

    former.replaceWith(copy);
    const media = source.closest<HTMLMediaElement>('video, audio');
    if (media && !hasStarted(media)) media.load(); // it has chosen a source already
  }
}

interface MediaSource {
  src: string;
  type?: string;
}

/** Formats that some web views can't play, by the extension of their files. Without a codec a browser only guesses. */
const FORMATS = [
  { files: /\.(?:ogv|ogg)$/i, type: 'video/ogg', codecs: 'theora' },
  { files: /\.(?:oga|ogg|opus)$/i, type: 'audio/ogg', codecs: 'vorbis' },
  { files: /\.webm$/i, type: 'video/webm', codecs: 'vp8, vorbis' },
  { files: /\.(?:webm|weba)$/i, type: 'audio/webm', codecs: 'vorbis' },
];

/** Finds out who can play a file. */
export class CoreMediaPlayerHelper {
  /** Whether the web view can't play a video or audio element, but the decoders that the app brings can. */
  static mediaUsesJavascriptPlayer(media: HTMLMediaElement): boolean {
    const sources = this.getSources(media);
    return (
      sources.length > 0 &&
      sources.every(({ type }) => {
        const format = FORMATS.find((candidate) => type?.startsWith(candidate.type));
        return (
          !!format && !media.canPlayType(type!.includes('codecs') ? type! : `${format.type}; codecs="${format.codecs}"`)
        );
      })
    );
  }

  /** Where an element takes its media from, with the type if that can be told. */
  static getSources(media: HTMLMediaElement): MediaSource[] {
    const kind = media.tagName.toLowerCase();
    return [media, ...media.querySelectorAll('source')].flatMap((element) => {
      const src = element.getAttribute('src') || element.getAttribute('target-src');
      if (!src) return [];
      const path = src.replace(/[?#].*/s, '');
      const format = FORMATS.find(({ files, type }) => type.startsWith(kind) && files.test(path));
      return [{ src, type: element.getAttribute('type') || format?.type }];
    });
  }
}

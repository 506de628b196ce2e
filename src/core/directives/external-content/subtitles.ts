/** Puts the subtitles of a video at the bottom, over the whole width, where they are easy to read. */
export function placeSubtitles({ textTracks }: HTMLVideoElement): void {
  Array.from(textTracks).forEach(placeCues);
  textTracks.addEventListener('addtrack', ({ track }) => {
    if (track) placeCues(track);
  });
}

function placeCues(track: TextTrack): void {
  // the texts of a track are only loaded when this event comes
  track.addEventListener(
    'cuechange',
    () => {
      for (const cue of Array.from(track.cues ?? []) as VTTCue[])
        Object.assign(cue, { snapToLines: false, line: 90, size: 100 });
    },
    { once: true },
  );
}

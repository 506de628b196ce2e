/** Puts the subtitles of a video where they are read best: across the bottom. */
export function placeSubtitles({ textTracks }: HTMLVideoElement): void {
  Array.from(textTracks).forEach(placeCues);
  textTracks.addEventListener('addtrack', ({ track }) => {
    if (track) placeCues(track);
  });
}

function placeCues(track: TextTrack): void {
  track.addEventListener('cuechange', () => { // there are none before
    for (const cue of Array.from(track.cues ?? []) as VTTCue[]) Object.assign(cue, { snapToLines: false, line: 90, size: 100 });
  }, { once: true });
}

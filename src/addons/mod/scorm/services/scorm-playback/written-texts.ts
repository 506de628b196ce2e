import type { AddonModScormTrack } from '../../types';

const ANSWER = /\.student_response$/;

/** What somebody has written himself in a package. The rest of its results is not made to be read. */
export function getWrittenTexts(tracks: AddonModScormTrack[]): AddonModScormTrack['value'][] {
  const values = new Map(tracks.map(({ element, value }) => [element, value]));
  return tracks
    .filter(
      ({ element }) =>
        element === 'cmi.comments' ||
        (ANSWER.test(element) && values.get(element.replace(ANSWER, '.type')) === 'fill-in'),
    )
    .map(({ value }) => value);
}

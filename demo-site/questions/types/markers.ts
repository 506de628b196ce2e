/*
 * Builds questions in which markers are dragged onto a picture. The stored answer of each marker
 * is parsed into positions, which are compared with a circle around the correct place. The same
 * check gives the mark, the zones to reveal and the list of wrong markers. Hidden inputs carry the
 * answers, and a script call at the end of the HTML starts the dragging.
 */
import { type DropZone, type ImagePosition, parsePositions } from '@/protocol';
import { type Fields, type SiteQuestion, shareOf } from '../question-type';

interface Marker {
  text: string;
  /** The part of the picture where the marker belongs. */
  zone: { x: number; y: number; radius: number };
}

/**
 * The edge of the circle counts as inside. With the centre 100,100 and a radius of 20, the
 * position 112,116 is exactly 20 away and correct.
 */
const isInside = ({ x, y }: ImagePosition, { zone }: Marker): boolean =>
  Math.hypot(x - zone.x, y - zone.y) <= zone.radius;

/** A picture on which markers have to be placed. */
export const markers = (text: string, picture: string, all: Marker[]): SiteQuestion => {
  const positions = (answers: Fields, index: number): ImagePosition[] => parsePositions(answers[`c${index + 1}`] ?? '');
  // A marker can have several positions, and one inside its circle is enough.
  const isRight = (answers: Fields, index: number): boolean =>
    positions(answers, index).some((position) => isInside(position, all[index]));
  // One placed marker is enough, and the same test is used for isComplete.
  const isAnswered = (answers: Fields): boolean => all.some((_, index) => positions(answers, index).length);
  return {
    type: 'ddmarker',
    isAnswered,
    isComplete: isAnswered,
    mark: (answers) => shareOf(all.map((_, index) => isRight(answers, index))),
    render: (view) => {
      // Includes markers that were never placed, as they have no position inside their circle.
      const wrong = all.filter((_, index) => !isRight(view.answers, index));
      const readOnly = view.isReadOnly ? 'readonly' : '';
      const zones: DropZone[] = view.showsMarks
        ? wrong.map(({ text: label, zone: { x, y, radius } }) => ({
            shape: 'circle',
            coords: `${x},${y};${radius}`,
            markertext: label,
          }))
        : [];
      // Each value becomes a JavaScript literal, and the joined text is the argument list of
      // amd.init, so the order matters.
      const args = [`question-${view.usage}-${view.slot}`, view.fileUrl(picture), view.isReadOnly, zones]
        .map((arg) => JSON.stringify(arg))
        .join(', ');
      return (
        `<div class="qtext"><p>${text}</p></div><div class="ddarea ${readOnly}"><div class="droparea"><img class="dropbackground" alt="${text}"></div>` +
        '<div class="dropzones"></div><div class="markertexts"></div>' +
        `<div class="draghomes ${readOnly}">${all.map((marker, index) => `<span class="marker choice${index + 1}"><span class="markertext">${marker.text}</span></span>`).join('')}</div></div>` +
        (view.showsMarks && wrong.length
          ? `<div class="wrongparts">In the wrong place: ${wrong.map((marker) => `<span class="wrongpart">${marker.text}</span>`).join(', ')}</div>`
          : '') +
        `<div class="ddform">${all.map((_, index) => `<input type="hidden" class="choices choice${index + 1}" name="${view.name(`c${index + 1}`)}" value="${view.answers[`c${index + 1}`] ?? ''}">`).join('')}</div>` +
        `<script>require(["qtype_ddmarker/question"], function(amd) { amd.init(${args}); });</script>`
      );
    },
  };
};

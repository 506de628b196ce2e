/*
 * Turns stored positions into markers on a picture, and moved markers back into the values of
 * hidden inputs. The start waits for the size of the picture, then draws the zones, places the
 * markers of the stored answer and, unless the question is read-only, lets people move them. Every
 * move ends in put or takeBack, which keep the positions map in step with the page; keepAnswer
 * then writes the inputs from that map. Coordinates in the map are in pixels of the full-size
 * picture, and are converted only when a style is set or a pointer is read.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import {
  classNumber,
  type DropZone,
  formatPositions,
  type ImagePosition,
  parsePositions,
  UNLIMITED_CLASS,
} from '@/protocol';
import { PickAndPlace } from '../classes/pick-and-place';
import { centreOf, drawZones } from './drop-zones';
import type { AddonQtypeDdMarkerQuestionData } from './types';

/** How far a key moves a marker, as a part of the picture's width. */
const KEY_STEP = 0.01;
const ARROWS: Record<string, [number, number] | undefined> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/**
 * Moves markers between their homes and a picture. All positions are those of the picture at its full size; markers on
 * it stand at a part of its width and height, so nothing has to be done when it is shown larger or smaller.
 */
export class AddonQtypeDdMarkerQuestion {
  /** Resolved once the question can be shown. */
  readonly ready: Promise<void>;
  /**
   * Each original marker with the span it came from. Copies of unlimited markers are not in here,
   * which is how put and takeBack tell them from originals.
   */
  private readonly homes = new Map<HTMLElement, HTMLElement>();
  /**
   * The markers now on the picture, copies included; the answer is written from this alone.
   */
  private readonly positions = new Map<HTMLElement, ImagePosition>();
  private readonly listening = new AbortController();
  private moves?: PickAndPlace;
  private picture!: HTMLElement;
  private width = 0;
  private height = 0;

  constructor(
    private readonly container: HTMLElement,
    private readonly question: AddonQtypeDdMarkerQuestionData,
    private readonly readOnly: boolean,
    private readonly dropZones: DropZone[],
    private readonly imgSrc?: string,
  ) {
    this.ready = this.start();
  }

  destroy(): void {
    this.listening.abort();
    this.moves?.destroy();
  }

  private async start(): Promise<void> {
    await this.showPicture();
    // The component may have been destroyed while the picture loaded, and a width of 0 would make
    // every percentage a division by zero.
    if (!this.listening.signal.aborted && this.width) {
      this.showZones();
      this.findMarkers();
      if (!this.readOnly) this.letMove();
    }
    this.question.loaded = true;
  }

  private async showPicture(): Promise<void> {
    this.picture = this.container.querySelector<HTMLElement>('.droparea')!;
    let image = this.picture.querySelector<HTMLImageElement>('img.dropbackground');
    if (!image) {
      image = document.createElement('img');
      image.className = 'dropbackground';
      image.alt = '';
      this.picture.prepend(image);
    }
    // Has to be set before the size is measured below, or another picture would be measured.
    if (this.imgSrc) image.src = this.imgSrc;
    image.draggable = false;
    this.picture.setAttribute(
      'aria-label',
      image.alt || CoreTextUtils.cleanTags(this.question.text ?? '', { singleLine: true }),
    );
    // without the picture nobody can say where anything is; the answer stays as it was
    ({ width: this.width, height: this.height } = await CoreDomUtils.getImageSize(image));
  }

  private showZones(): void {
    const [zones, texts] = ['dropzones', 'markertexts'].map((name) => {
      const layer = this.container.querySelector(`.${name}`) ?? document.createElement('div');
      layer.className = name;
      // Inside the picture's element, the layers share the box to which the percentages refer;
      // append also moves a layer that stood elsewhere.
      this.picture.append(layer);
      return layer;
    });
    zones.replaceChildren(drawZones(this.dropZones, this.width, this.height));
    texts.replaceChildren(
      ...this.dropZones
        .filter(({ markertext }) => markertext)
        .map((zone) => {
          const text = document.createElement('span');
          text.className = 'markertext';
          text.append(...CoreDomUtils.toSafeElement(zone.markertext!).childNodes);
          this.moveTo(text, centreOf(zone));
          return text;
        }),
    );
  }

  private findMarkers(): void {
    for (const marker of this.container.querySelectorAll<HTMLElement>('.draghomes .marker')) {
      const home = document.createElement('span');
      home.className = 'markerhome';
      // The span takes the marker's exact place, so a marker taken back returns to where it was
      // and not to the end of the list.
      marker.replaceWith(home);
      home.append(marker);
      this.homes.set(marker, home);
      marker.classList.add('unplaced');
    }
    for (const input of this.inputs()) {
      const choice = classNumber(input.className, 'choice');
      for (const position of parsePositions(input.value)) {
        // A limited marker loses "unplaced" when it is put, so the next position gets the next
        // free one; an unlimited original keeps the class and is found again for each position. A
        // position with no marker left is passed over.
        const marker = this.unplacedMarker(choice);
        if (marker) this.put(marker, position);
      }
    }
  }

  private letMove(): void {
    this.moves = new PickAndPlace(this.container, {
      items: '.marker',
      targets: '.droparea',
      hasRoom: true,
      place: (marker, _picture, point) => {
        // The keyboard gives no point, so the marker lands in the middle, from where the arrow
        // keys can move it.
        this.put(marker, point ? this.toPosition(point) : { x: this.width / 2, y: this.height / 2 });
        this.keepAnswer();
      },
      takeBack: (marker) => {
        this.takeBack(marker);
        this.keepAnswer();
      },
    });
    // Shares the container with PickAndPlace without conflict: that one acts on Enter, Space and
    // Escape, this one on the arrows.
    this.container.addEventListener('keydown', (event) => this.moveWithKey(event), { signal: this.listening.signal });
  }

  private moveWithKey(event: KeyboardEvent): void {
    const marker = event.target instanceof Element ? event.target.closest<HTMLElement>('.marker') : null;
    const arrow = ARROWS[event.key];
    if (!marker || !arrow) return;
    event.preventDefault();
    // A picture 600 wide gives steps of 6, or 30 with Shift. The width counts for both directions,
    // so a step up is as long as a step to the side.
    const step = KEY_STEP * this.width * (event.shiftKey ? 5 : 1);
    const from = this.positions.get(marker);
    // A marker that isn't on the picture yet goes to the middle with its first arrow key,
    // whichever arrow it is.
    const moved = from
      ? { x: from.x + arrow[0] * step, y: from.y + arrow[1] * step }
      : { x: this.width / 2, y: this.height / 2 };
    const placed = this.put(marker, moved);
    this.keepAnswer();
    this.moves?.refresh();
    // For an unlimited marker this is the new copy, so the next arrow key moves that copy and
    // doesn't make another.
    placed.focus({ preventScroll: true });
  }

  /** Answers the marker on the picture, which is another one when there are any number of it. */
  private put(marker: HTMLElement, { x, y }: ImagePosition): HTMLElement {
    // A copy that is already on the picture has no home, so moving it again doesn't copy it once
    // more.
    const isCopied = marker.classList.contains(UNLIMITED_CLASS) && this.homes.has(marker);
    const placed = isCopied ? (marker.cloneNode(true) as HTMLElement) : marker;
    // Keeps the marker on the picture: with a width of 600, an x of -15 becomes 0 and one of 640
    // becomes 600.
    const position = { x: Math.min(Math.max(x, 0), this.width), y: Math.min(Math.max(y, 0), this.height) };
    // A copy has taken over the classes of the original, which itself stays "unplaced" and can be
    // used again.
    placed.classList.remove('unplaced', 'selected');
    placed.classList.add('placed');
    this.positions.set(placed, position);
    this.moveTo(placed, position);
    // Appending a marker that is already there would take it out of the page for a moment and lose
    // its focus.
    if (placed.parentElement !== this.picture) this.picture.append(placed);
    return placed;
  }

  private takeBack(marker: HTMLElement): void {
    // A marker still at home can be tapped twice too; it has no position, so nothing happens to
    // it.
    if (!this.positions.delete(marker)) return;
    const home = this.homes.get(marker);
    // Without a home it is a copy, and its original is still there to be used.
    if (!home) return marker.remove();
    marker.classList.replace('placed', 'unplaced');
    // Removes left and top, which would otherwise stay with the marker at its home.
    marker.removeAttribute('style');
    home.append(marker);
  }

  private moveTo({ style }: HTMLElement, { x, y }: ImagePosition): void {
    style.left = `${(x / this.width) * 100}%`;
    style.top = `${(y / this.height) * 100}%`;
  }

  private toPosition(point: { x: number; y: number }): ImagePosition {
    const { left, top, width, height } = this.picture.getBoundingClientRect();
    // Scales from the shown size to the full one: on a picture 600 wide but shown at 300, a point
    // 75 from the left edge gives an x of 150.
    return { x: ((point.x - left) / width) * this.width, y: ((point.y - top) / height) * this.height };
  }

  private keepAnswer(): void {
    for (const input of this.inputs()) {
      const choice = classNumber(input.className, 'choice');
      // A choice without markers on the picture gets an empty list, so its input is rewritten as
      // well when its last marker is taken back.
      const markers = Array.from(this.positions).filter(
        ([marker]) => classNumber(marker.className, 'choice') === choice,
      );
      input.value = formatPositions(markers.map(([, position]) => position));
    }
  }

  private unplacedMarker(choice: number): HTMLElement | undefined {
    return Array.from(this.homes.keys()).find(
      (marker) => marker.classList.contains('unplaced') && classNumber(marker.className, 'choice') === choice,
    );
  }

  private inputs(): HTMLInputElement[] {
    // Hidden fields whose class holds no choice number are left out, so keepAnswer doesn't
    // overwrite them.
    return Array.from(this.container.querySelectorAll<HTMLInputElement>('.ddform input[type="hidden"]')).filter(
      ({ className }) => classNumber(className, 'choice'),
    );
  }
}

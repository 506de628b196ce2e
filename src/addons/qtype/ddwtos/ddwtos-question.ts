import { Translate } from '@/core/singletons';
import { classNumber, UNLIMITED_CLASS } from '@/protocol';
import { PickAndPlace } from '../classes/pick-and-place';
import type { AddonQtypeDdwtosQuestionData } from './types';

/** A gap in the text, and the field that holds the number of the word in it. */
interface Gap {
  element: HTMLElement;
  input: HTMLInputElement;
  group: number;
}

/** Moves words between their homes below a text and the gaps in it. */
export class AddonQtypeDdwtosQuestion {
  private readonly gaps: Gap[] = [];
  /** Where each word belongs while it is in no gap. */
  private readonly homes = new Map<HTMLElement, HTMLElement>();
  private moves?: PickAndPlace;

  constructor(
    private readonly container: HTMLElement,
    _question: AddonQtypeDdwtosQuestionData,
    readOnly: boolean,
    private readonly inputIds: string[],
  ) {
    this.findWords();
    this.findGaps();
    for (const gap of this.gaps) {
      const word = this.freeWord(gap.group, Number(gap.input.value));
      if (word) this.put(word, gap);
    }
    if (readOnly) return;
    this.moves = new PickAndPlace(container, {
      items: '.drag',
      targets: '.drop',
      place: (word, target) => this.place(word, target),
      takeBack: (word) => this.takeBack(word),
    });
  }

  destroy(): void {
    this.moves?.destroy();
  }

  /** Finds the words. While a word isn't used, it lies over its home, an empty element that keeps the room for it. */
  private findWords(): void {
    this.container.querySelectorAll('.answercontainer .drag').forEach((drag) => drag.remove());
    for (const home of this.container.querySelectorAll<HTMLElement>('.answercontainer .draghome')) {
      const place = document.createElement('span');
      const word = document.createElement('span');
      place.className = 'dragplace';
      word.className = `${home.className.replace('draghome', 'drag')} unplaced`;
      word.innerHTML = home.innerHTML;
      home.setAttribute('aria-hidden', 'true');
      home.replaceWith(place);
      place.append(home, word);
      this.homes.set(word, place);
    }
  }

  private findGaps(): void {
    const inputs = this.inputIds.map((id) => this.container.querySelector<HTMLInputElement>(`#${CSS.escape(id)}`));
    for (const element of this.container.querySelectorAll<HTMLElement>('.drop')) {
      const number = classNumber(element.className, 'place');
      const input = inputs.find((each) => each && classNumber(each.className, 'place') === number);
      if (!input) continue;

      const gap = { element, input, group: classNumber(element.className, 'group') };
      element.replaceChildren(...this.sizers(gap.group));
      this.gaps.push(gap);
      this.label(gap);
    }
  }

  /** Unseen copies of the words, so that a gap has room for any of them and the text never moves. */
  private sizers(group: number): HTMLElement[] {
    return this.wordsOf(group).map((word) => {
      const sizer = document.createElement('span');
      sizer.className = 'sizer';
      sizer.setAttribute('aria-hidden', 'true');
      sizer.innerHTML = word.innerHTML;
      return sizer;
    });
  }

  private wordsOf(group: number): HTMLElement[] {
    return Array.from(this.homes.keys()).filter((word) => classNumber(word.className, 'group') === group);
  }

  private freeWord(group: number, choice: number): HTMLElement | undefined {
    return this.wordsOf(group).find(
      (word) =>
        classNumber(word.className, 'choice') === choice &&
        (word.classList.contains('unplaced') || word.classList.contains(UNLIMITED_CLASS)),
    );
  }

  private place(word: HTMLElement, target: HTMLElement): void {
    const gap = this.gaps.find(({ element }) => element === target);
    if (!gap || gap.group !== classNumber(word.className, 'group')) return;
    const old = target.querySelector<HTMLElement>('.drag');
    if (old === word) return;
    if (old) this.takeBack(old);
    const from = this.gapOf(word);
    this.put(word, gap);
    if (from) this.empty(from);
  }

  private put(word: HTMLElement, gap: Gap): void {
    let moved = word;
    if (word.classList.contains(UNLIMITED_CLASS) && word.classList.contains('unplaced'))
      moved = word.cloneNode(true) as HTMLElement;
    moved.classList.remove('unplaced', 'selected');
    gap.element.append(moved);
    gap.input.value = String(classNumber(word.className, 'choice'));
    this.label(gap);
  }

  private takeBack(word: HTMLElement): void {
    const gap = this.gapOf(word);
    if (!gap) return;
    const home = this.homes.get(word);
    if (home) {
      home.append(word);
      word.classList.add('unplaced');
    } else {
      // the word can be used any number of times, and this copy is not needed any more
      word.remove();
    }
    this.empty(gap);
  }

  private empty(gap: Gap): void {
    gap.input.value = '';
    this.label(gap);
  }

  private gapOf(word: HTMLElement): Gap | undefined {
    return this.gaps.find(({ element }) => element.contains(word));
  }

  /** Says that a gap is empty. A word in it speaks for itself. */
  private label({ element }: Gap): void {
    if (element.querySelector('.drag')) {
      element.removeAttribute('aria-label');
      if (element.role === 'img') element.role = null;
    } else {
      element.setAttribute('aria-label', Translate.instant('core.question.emptyplace'));
      // without a role it could have no name
      element.role ??= 'img';
    }
  }
}

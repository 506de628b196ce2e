/*
 * Tries out matching, gap words and picture markers on questions that the demo site describes. The
 * HTML goes into the real document, because dragging needs elements with a position, and each test
 * starts the class behind the question directly, without its Angular component. Clicks, keys and
 * pointer events then act on it, and the outcome is read from the form fields that hold the
 * answers. Containers stay on the page after a test, so lookups are made within one container.
 */
import { expect, it, vi } from 'vitest';
import { CoreUtils } from '@/core/services/utils';
import { startQuestion } from '../../../demo-site/questions/attempt';
import { AddonQtypeDdMarkerQuestion } from './ddmarker/ddmarker-question';
import { AddonQtypeDdmatchQuestion } from './ddmatch/ddmatch-question';
import { AddonQtypeDdwtosQuestion } from './ddwtos/ddwtos-question';

const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="600" height="300"/>';

/** A question of the site on the page, with answers. */
function show(name: string, answers: Record<string, string> = {}): HTMLElement {
  const attempt = startQuestion(name, 'deferredfeedback', 'q12:3_');
  const container = document.createElement('div');
  // Has to come before describe, so that the HTML already holds these answers, as for a question
  // that was answered earlier.
  Object.assign(attempt.answers, answers);
  container.innerHTML = attempt.describe({ slot: 3, page: 0, number: 3, isReview: false }).html;
  document.body.append(container);
  return container;
}
const question = { slot: 3, type: '', html: '' };
const all = (container: HTMLElement, selector: string): HTMLElement[] =>
  Array.from(container.querySelectorAll<HTMLElement>(selector));
const values = (container: HTMLElement, selector: string): string[] =>
  all(container, selector).map((input) => (input as HTMLInputElement).value);
/**
 * Compares the whole trimmed text and gives the first match in document order.
 */
const withText = (container: HTMLElement, selector: string, text: string): HTMLElement =>
  all(container, selector).find(({ textContent }) => textContent.trim() === text)!;

/** As a finger or the mouse does. */
async function drag(item: HTMLElement, target: HTMLElement): Promise<void> {
  // Aims at the middle of an element: one that starts at 100 and is 50 wide is hit at 125.
  const at = (element: HTMLElement): PointerEventInit => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { clientX: left + width / 2, clientY: top + height / 2, bubbles: true, isPrimary: true };
  };
  item.dispatchEvent(new PointerEvent('pointerdown', at(item)));
  window.dispatchEvent(new PointerEvent('pointermove', at(target)));
  window.dispatchEvent(new PointerEvent('pointerup', at(target)));
  await CoreUtils.nextTick();
}

it('matches by picking an item and its place', () => {
  const container = show('dragged', { sub2: '2' });
  const lists = (): string[] => values(container, 'select');
  new AddonQtypeDdmatchQuestion(container, question, false);
  const item = (text: string): HTMLElement => withText(container, '.matchorigin .matchdrag', text);
  // Looked up anew on each call, since placing an item replaces the entry in the list with a copy.
  const place = (index: number): HTMLElement => all(container, '.matchtarget')[index].querySelector('li')!;
  const placed = (): string[] => all(container, '.matchtarget').map(({ textContent }) => textContent.trim());
  expect(placed()[2]).toBe('Bends'); // the answer from before

  place(0).click(); // nothing is picked
  // Bends fills the first place and is then replaced, so a filled place takes another item. The
  // same item goes into the second place too, because places get copies and the original stays
  // below.
  item('Bends').click();
  place(0).click();
  item('Pushes outwards').click();
  place(0).click();
  item('Pushes outwards').click();
  place(1).click();
  // The lists hold the ids of the items, 1 for Pushes outwards and 2 for Bends; the third is still
  // the earlier answer.
  expect([lists(), placed()]).toEqual([
    ['1', '1', '2'],
    ['Pushes outwards', 'Pushes outwards', 'Bends'],
  ]);
});

it('puts words into gaps, only those that fit, and takes them back', async () => {
  const container = show('words', { p2: '4' });
  const ids = all(container, '.placeinput').map(({ id }) => id);
  const answers = (): string[] => values(container, '.placeinput');
  const words = new AddonQtypeDdwtosQuestion(container, question, false, ids);
  const gaps = all(container, '.drop');
  // The unseen copies that give a gap its size repeat the words but lack the drag class, so they
  // are not found here.
  const word = (text: string): HTMLElement => withText(container, '.drag', text);
  expect(gaps[1].textContent).toContain('cables');

  word('piers').click();
  gaps[0].click();
  word('Steel').click();
  // the gap belongs to another group of words
  gaps[0].click();
  // The second gap holds cables, choice 4. Dropping deck there sends cables home first and then
  // writes choice 2.
  await drag(word('deck'), gaps[1]);
  expect(answers()).toEqual(['1', '2', '']);
  // Asks for the element, as the text of the gap still names cables in an unseen copy.
  expect(gaps[1].contains(word('cables'))).toBe(false);

  // The first click picks the word in its gap, and the second takes it back, so the field goes
  // from 1 to empty.
  word('piers').click();
  word('piers').click();
  expect(answers()).toEqual(['', '2', '']);
  // The same two clicks that filled the gap at the start must do nothing from here on.
  words.destroy();
  word('piers').click();
  gaps[0].click();
  expect(answers()).toEqual(['', '2', '']);
});

it("shows chosen words that can't be changed any more", () => {
  const container = show('words', { p1: '1' });
  new AddonQtypeDdwtosQuestion(
    container,
    question,
    true,
    all(container, '.placeinput').map(({ id }) => id),
  );
  // When read-only, the constructor puts the chosen words into their gaps but sets up no moving,
  // so these clicks find no listener of it.
  withText(container, '.drag', 'deck').click();
  all(container, '.drop')[0].click();
  // Only a part of the text is compared, since the gap also holds the unseen copies of its group.
  expect([all(container, '.drop')[0].textContent, values(container, '.placeinput')]).toEqual([
    expect.stringContaining('piers'),
    ['1', '', ''],
  ]);
});

it('keeps markers where they are on the picture, however large it is shown', async () => {
  // Safari gives drawings another size while they are on the page
  vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockImplementation(function (this: HTMLImageElement) {
    // A width read while the picture is on the page would be 300, and Pier at 150 would land at
    // 50% instead of 25%.
    return this.isConnected ? 300 : 600;
  });
  const container = show('picture', { c2: '150,75' });
  const answers = (): string[] => values(container, '.ddform input');
  container.style.width = '300px';
  const markers = new AddonQtypeDdMarkerQuestion(container, question, false, [], PICTURE);
  const picture = container.querySelector<HTMLElement>('.droparea')!;
  Object.assign(picture.style, { position: 'relative', display: 'block' });
  await markers.ready;
  const marker = (text: string): HTMLElement => withText(container, '.marker', text);
  // 150 of 600 across and 75 of 300 down are both a quarter.
  expect([marker('Pier').style.left, marker('Pier').style.top]).toEqual(['25%', '25%']);

  await drag(marker('Deck'), picture);
  // The middle of the picture, counted in its own 600 by 300 and not in the 300 pixels of the
  // container.
  expect(answers()[0]).toBe('300,150');
  marker('Pier').dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }));
  expect(answers()[1]).toBe('156,75');
  marker('Pier').click();
  marker('Pier').click();
  expect(answers().slice(1)).toEqual(['', '']);
  markers.destroy();
});

/*
 * Checks the page transition on elements in a real document: where the contents begin and end,
 * whether a title moves, and which page is hidden afterwards. The tests build pages with one
 * helper and animations with another, which keeps the latest animation in a shared variable for
 * the clean-up.
 */
import { afterEach, expect, it } from 'vitest';
import type { Animation } from '@/core/ionic';
import { kestroTransitionAnimation } from './page-transition';

const WIDTH = 200;

let animation: Animation | undefined;

afterEach(() => {
  animation?.destroy();
  // The tests share one document, so a direction left over from one would mirror the movements in
  // the next.
  document.dir = 'ltr';
  document.querySelectorAll('.ion-page').forEach((page) => page.remove());
});

function createPage(header = ''): HTMLElement {
  const page = document.createElement('div');
  page.className = 'ion-page';
  page.style.width = `${WIDTH}px`;
  page.innerHTML = `<ion-header ${header}><ion-toolbar><ion-title>Title</ion-title></ion-toolbar></ion-header>
    <ion-content style="display: block">Content</ion-content>`;
  document.body.append(page);
  return page;
}

function prepare(enteringEl: HTMLElement, leavingEl: HTMLElement, direction: 'forward' | 'back'): Animation {
  animation = kestroTransitionAnimation(document.body, {
    enteringEl,
    leavingEl,
    direction,
    duration: 100,
    easing: 'linear',
    mode: 'ios',
    baseEl: document.body,
  });
  return animation;
}

/** How far an element is moved to the right, in parts of its width. */
function offset(page: HTMLElement, selector: string): number {
  const element = page.querySelector(selector)!;
  // The matrix holds the shift in pixels: 199 at a width of 200 gives 0.995.
  return new DOMMatrix(getComputedStyle(element).transform).m41 / element.getBoundingClientRect().width;
}

// Each pair has the entering page first, then the leaving one.
it.each<['ltr' | 'rtl', 'forward' | 'back', begin: number[], end: number[]]>([
  ['ltr', 'forward', [0.995, 0], [0, -0.33]],
  ['rtl', 'forward', [-0.995, 0], [0, 0.33]],
  ['ltr', 'back', [-0.33, 0], [0, 1]],
  ['rtl', 'back', [0.33, 0], [0, -1]],
])('moves pages in a document that is %s, %s', (dir, direction, begin, end) => {
  document.dir = dir;
  const entering = createPage();
  const leaving = createPage();
  // A tiny negative offset is rounded to -0, which `toEqual` tells apart from 0. Adding 0 removes
  // the sign.
  const offsets = (): number[] => [entering, leaving].map((page) => Number(offset(page, 'ion-content').toFixed(3)) + 0);

  prepare(entering, leaving, direction).progressStart(true, 0);
  animation?.progressStep(0);
  expect(offsets()).toEqual(begin);
  animation?.progressStep(1);
  expect(offsets()).toEqual(end);
});

// A collapsible header keeps its title in place when going forward, so that title gets no
// keyframes and counts 0.
it.each([
  ['', 1],
  ['collapsible', 0],
])('moves the title of a header that is "%s" %i times', (header, times) => {
  const page = createPage(header);
  prepare(page, createPage(), 'forward').progressStart(true, 0);
  expect(page.querySelector('ion-title')!.getAnimations()).toHaveLength(times);
});

it('hides the page that was left, unless the user has changed their mind', async () => {
  const left = createPage();
  const kept = createPage();
  await prepare(createPage(), left, 'back').play();
  // Played in reverse, the direction is no longer normal at the end, so the class isn't added.
  await prepare(createPage(), kept, 'back').direction('reverse').play();
  expect([left, kept].map(({ classList }) => classList.contains('ion-page-hidden'))).toEqual([true, false]);
});

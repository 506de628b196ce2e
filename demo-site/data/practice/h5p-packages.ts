/*
 * Builds two H5P packages as zip files from maps of path to content. Each library is such a map,
 * with its description and its script as strings, and is spread into the packages that use it. The
 * counter takes its goal from content.json, starts from the taps in a previous state, if there is
 * one, and reports completion at the tap that reaches the goal: with a goal of 3, the third tap
 * reports 3 of 3 and a fourth reports nothing. The box creates a runnable for each of its
 * contents, which may be boxes again.
 */
import { zip } from '../zip';

/**
 * Shared by library descriptions and dependencies. The same version is written out as "-1.0" in
 * the folder names and as " 1.0" in the library references of contents, so a change here has to be
 * made there too.
 */
export const version = { majorVersion: 1, minorVersion: 0 };
/**
 * Turns names into dependency entries: "H5P.BigButton" becomes an object with that machineName,
 * majorVersion 1 and minorVersion 0.
 */
export const needs = (...names: string[]) => names.map((machineName) => ({ machineName, ...version }));
export const json = (value: unknown): string => JSON.stringify(value);

const STAR =
  '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90" viewBox="0 0 10 10"><path fill="#fb0" ' +
  'd="m5 0 1.5 3.5L10 4 7.400 6.500 8 10 5 8.200 2 10l.6-3.500L0 4l3.500-.5z"/></svg>';

/**
 * A helper library that is not runnable by itself. The counter calls its function with new, but
 * because the function returns an object, the result is the button element itself, which the
 * counter can append and label directly.
 */
const BIG_BUTTON = {
  'H5P.BigButton-1.0/library.json': json({
    title: 'Big Button',
    machineName: 'H5P.BigButton',
    ...version,
    patchVersion: 0,
    runnable: 0,
    preloadedJs: [{ path: 'big-button.js' }],
    preloadedCss: [{ path: 'big-button.css' }],
  }),
  'H5P.BigButton-1.0/big-button.css':
    '.h5p-big-tap-button { display: block; width: 100%; padding: 40px; font-size: 24px }',
  'H5P.BigButton-1.0/big-button.js': `var H5P = H5P || {};
H5P.BigButton = function (onclick) {
  return Object.assign(document.createElement('button'), { className: 'h5p-big-tap-button', onclick });
};`,
};

/** An H5P library that counts taps. It is completed after a number of taps that the author has set. */
const TAP_COUNTER = {
  'H5P.TapCounter-1.0/library.json': json({
    title: 'Tap Counter',
    machineName: 'H5P.TapCounter',
    ...version,
    patchVersion: 0,
    runnable: 1,
    fullscreen: 1,
    embedTypes: ['iframe'],
    preloadedJs: [{ path: 'tap-counter.js' }],
    preloadedDependencies: needs('H5P.BigButton'),
  }),
  'H5P.TapCounter-1.0/semantics.json': json([
    { name: 'title', type: 'text' },
    { name: 'goal', type: 'number' },
    { name: 'picture', type: 'image' },
  ]),
  'H5P.TapCounter-1.0/tap-counter.js': `var H5P = H5P || {};
H5P.TapCounter = class extends H5P.EventDispatcher {
  constructor({ goal, picture }, contentId, { previousState } = {}) {
    super();
    Object.assign(this, { goal, picture, contentId, taps: previousState?.taps ?? 0 });
  }
  attach(container) {
    this.setActivityStarted();
    const place = container[0] ?? container;
    if (this.picture) {
      place.append(Object.assign(new Image(), { alt: '', src: H5P.getPath(this.picture.path, this.contentId), onload: () => this.trigger('resize') }));
    }
    place.append(this.button = new H5P.BigButton(() => this.tap()));
    this.button.textContent = 'Taps: ' + this.taps;
  }
  tap() {
    this.button.textContent = 'Taps: ' + ++this.taps;
    if (this.taps === this.goal) this.triggerXAPICompleted(this.taps, this.goal, true);
  }
  getCurrentState() {
    return { taps: this.taps };
  }
};`,
};

/** An H5P library that contains other contents, with a heading above them. */
const BOX = {
  'H5P.Box-1.0/library.json': json({
    title: 'Box',
    machineName: 'H5P.Box',
    ...version,
    patchVersion: 0,
    runnable: 1,
    embedTypes: ['iframe'],
    preloadedJs: [{ path: 'box.js' }],
  }),
  'H5P.Box-1.0/semantics.json': json([
    { name: 'heading', type: 'text', tags: ['strong'] },
    {
      name: 'contents',
      type: 'list',
      field: { name: 'content', type: 'library', options: ['H5P.Box 1.0', 'H5P.TapCounter 1.0'] },
    },
  ]),
  'H5P.Box-1.0/box.js': `var H5P = H5P || {};
H5P.Box = class extends H5P.EventDispatcher {
  constructor({ heading, contents }, contentId) {
    super();
    Object.assign(this, { heading, contents, contentId });
  }
  attach(container) {
    const place = H5P.jQuery('<section style="padding: 8px; border: 1px solid gray"></section>').append('<p>' + this.heading + '</p>').appendTo(container);
    this.contents.forEach((content) => H5P.newRunnable(content, this.contentId, H5P.jQuery('<div></div>').appendTo(place), true, { parent: this }));
    this.trigger('resize');
  }
};`,
};

/**
 * The path is relative to the content folder, so the file has to be in the zip as
 * "content/images/star.svg". The counter asks for a resize once the picture has loaded, since its
 * height is not known earlier.
 */
const picture = { path: 'images/star.svg', mime: 'image/svg+xml', copyright: { license: 'CC BY', author: 'Ana' } };

/**
 * Lists the main library first and then the others as dependencies. The description of the box
 * names no dependencies, because what it contains is up to the content; a package of boxes
 * therefore has to name the counter and the button here.
 */
export function manifest(title: string, mainLibrary: string, ...others: string[]): string {
  return json({
    title,
    mainLibrary,
    language: 'en',
    embedTypes: ['iframe'],
    license: 'U',
    preloadedDependencies: needs(mainLibrary, ...others),
  });
}

/** A package with one content and a picture. */
export const tapPackage = (): Blob =>
  zip({
    'h5p.json': manifest('Tap three times', 'H5P.TapCounter', 'H5P.BigButton'),
    'content/content.json': json({ goal: 3, picture }),
    'content/images/star.svg': STAR,
    ...TAP_COUNTER,
    ...BIG_BUTTON,
  });

/**
 * Wraps contents in the form that a box expects of its children, with an id made from the heading:
 * "Deep inside" becomes "deep-inside". The outermost box is used for its params only, as h5p.json
 * already names its library.
 */
const box = (heading: string, ...contents: object[]) => ({
  library: 'H5P.Box 1.0',
  subContentId: heading.toLowerCase().replaceAll(' ', '-'),
  params: { heading, contents },
});

/** A package in which a content contains another one, which contains a third one. */
export const boxPackage = (): Blob =>
  zip({
    'h5p.json': manifest('A box in a box', 'H5P.Box', 'H5P.TapCounter', 'H5P.BigButton'),
    'content/content.json': json(
      box(
        '<strong>Outside</strong> <!-- <script> -->',
        box(
          'Inside',
          box('Deep inside', {
            library: 'H5P.TapCounter 1.0',
            subContentId: 'taps',
            params: { goal: 2 },
          }),
        ),
      ).params,
    ),
    ...BOX,
    ...TAP_COUNTER,
    ...BIG_BUTTON,
  });

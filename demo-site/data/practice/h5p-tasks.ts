/*
 * Builds small H5P packages that each consist of a single library, to show contents that behave in
 * different ways. They share packageOf, which adds the descriptions around a script given as a
 * string. The sorting task and the book report a result through triggerXAPICompleted: the book
 * gives full points, 2 of 2 for its two chapters, as soon as its button is pressed. The recorder
 * asks for the microphone but only changes the label of its button, and the last script throws
 * while it loads, so its library never defines a class.
 */
import { zip } from '../zip';
import { json, manifest, version } from './h5p-packages';

/** Creates a package with one library, which has one script. */
function packageOf(title: string, name: string, content: object, semantics: object[], script: string): Blob {
  // The name has to agree everywhere: "Book" gives the main library H5P.Book, the folder
  // H5P.Book-1.0 and the machineName, and the script has to assign its class to H5P.Book. The line
  // put before the script keeps an existing H5P object and creates one otherwise, so that this
  // assignment works. No further dependencies are passed to manifest, so a script can't count on
  // other libraries of its own. Most scripts are template literals: a backtick or a placeholder
  // inside them would take effect here, while the package is built, and not in the player.
  return zip({
    'h5p.json': manifest(title, `H5P.${name}`),
    'content/content.json': json(content),
    [`H5P.${name}-1.0/library.json`]: json({
      title: name,
      machineName: `H5P.${name}`,
      ...version,
      patchVersion: 0,
      runnable: 1,
      embedTypes: ['iframe'],
      preloadedJs: [{ path: 'script.js' }],
    }),
    [`H5P.${name}-1.0/semantics.json`]: json(semantics),
    [`H5P.${name}-1.0/script.js`]: `var H5P = H5P || {};\n${script}`,
  });
}

/**
 * The helpers from here on describe fields for semantics.json. Their names have to match the keys
 * in the content, such as "label" in the sorting task.
 */
const text = (name: string) => ({ name, type: 'text' });
/**
 * Each item is a group of the given fields, which fits lists of objects. In the sorting task,
 * places and things refer to each other by position, written as a string: the beam is thing "0"
 * and is right in place "0", the train is "1" and is right in place "1". Both places accept both
 * things, so a wrong answer is possible: swapped, they give 0 of 2 points. A thing dropped outside
 * gets the number -1, which no list contains, and returns to where it was. Points are counted once
 * no thing is left in its starting position.
 */
const list = (name: string, ...fields: object[]) => ({
  name,
  type: 'list',
  field: { name: 'item', type: 'group', fields },
});
/** A field whose options are only filled in by the H5P editor. */
const choice = (name: string) => ({ name, type: 'select', multiple: true, options: [] });

/**
 * A task in which things are dragged to places. Each thing has a list with the numbers of the places that accept it.
 */
export const sortingPackage = (): Blob =>
  packageOf(
    'Put things where they belong',
    'Sorting',
    {
      places: [
        { label: 'Carries', right: ['0'] },
        { label: 'Is carried', right: ['1'] },
      ],
      things: [
        { label: 'A beam', places: ['0', '1'] },
        { label: 'A train', places: ['0', '1'] },
      ],
    },
    [list('places', text('label'), choice('right')), list('things', text('label'), choice('places'))],
    `H5P.Sorting = class extends H5P.EventDispatcher {
  constructor(task) {
    super();
    this.task = task;
  }
  attach([container]) {
    this.setActivityStarted();
    const { places, things } = this.task;
    const add = (label, style) => container.appendChild(Object.assign(document.createElement('div'), { textContent: label, style }));
    const zones = places.map(({ label }) => add(label, 'min-height: 80px; margin: 8px; padding: 8px; border: 2px dashed gray'));
    const cards = things.map(({ label, places = [] }) => {
      const card = add(label, 'display: inline-block; margin: 8px; padding: 12px; background: #cde; color: black; touch-action: none; user-select: none');
      card.onpointerdown = ({ clientX, clientY, pointerId }) => {
        card.setPointerCapture(pointerId);
        card.onpointermove = (event) => card.style.translate = (event.clientX - clientX) + 'px ' + (event.clientY - clientY) + 'px';
      };
      card.onpointerup = ({ clientX, clientY }) => {
        card.onpointermove = card.style.translate = null;
        const number = zones.findIndex((zone) => document.elementsFromPoint(clientX, clientY).includes(zone));
        if (places.includes(String(number))) zones[number].append(card);
        if (cards.every(({ parentNode }) => parentNode !== container)) this.finish(zones, cards);
      };
      return card;
    });
  }
  finish(zones, cards) {
    const points = cards.filter((card, index) => this.task.places[zones.indexOf(card.parentNode)].right.includes(String(index))).length;
    this.triggerXAPICompleted(points, cards.length, points === cards.length);
  }
};`,
  );

/**
 * A book with tasks. Its button for submitting is only shown if somebody receives the results. Like many contents, it has
 * no state yet at the moment in which it is shown.
 */
export const bookPackage = (): Blob =>
  packageOf(
    'Bridges of the world',
    'Book',
    {
      title: 'A small book',
      chapters: [{ heading: 'Stone' }, { heading: 'Steel' }],
    },
    [text('title'), list('chapters', text('heading'), text('note'))],
    `H5P.Book = class extends H5P.EventDispatcher {
  constructor(book, contentId, { metadata }) {
    super();
    Object.assign(this, { book, metadata });
  }
  attach([container]) {
    this.setActivityStarted();
    container.style = 'padding: 0 16px 16px';
    const add = (name, textContent) => container.appendChild(Object.assign(document.createElement(name), { textContent }));
    const { title, chapters } = this.book;
    add('h1', title);
    chapters.forEach(({ heading }) => add('h2', heading));
    if (!H5PIntegration.reportingIsEnabled) return;
    const button = Object.assign(add('button', 'Hand in'), { style: 'padding: 12px 24px; font-size: 16px' });
    setTimeout(() => this.button = button);
    button.onclick = () => {
      button.disabled = true;
      this.triggerXAPICompleted(chapters.length, chapters.length, true);
    };
  }
  getCurrentState() {
    return { isDone: this.button.disabled };
  }
};`,
  );

/** A task that records sound and doesn't store anything. */
export const recorderPackage = (): Blob =>
  packageOf(
    'Say something',
    'AudioRecorder',
    { title: 'Say something' },
    [text('title')],
    `
H5P.AudioRecorder = class extends H5P.EventDispatcher {
  attach([container]) {
    const button = container.appendChild(Object.assign(document.createElement('button'), { style: 'margin: 16px; padding: 12px 24px; font-size: 16px' }));
    const show = (text) => button.textContent = text;
    show('Record');
    button.onclick = () => navigator.mediaDevices.getUserMedia({ audio: true }).then(() => show('Listening …'), () => show('No microphone'));
  }
};`,
  );

/** A package whose script fails. */
export const brokenPackage = (): Blob =>
  packageOf('Nothing at all', 'Broken', {}, [], "throw new Error('This is how it looks when nothing starts.');");

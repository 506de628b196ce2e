/*
 * Defines the questions once and arranges them into quizzes by name. Factories for the question
 * types create the entries of `BANK` when the module loads, so attempts at the same question share
 * one object, while the answers are kept in `QuestionAttempt`. The lists at the end hold names
 * only, with one inner list for each page. They are plain strings to the compiler: a misspelt or
 * renamed entry shows up only when the constructor of `QuestionAttempt` finds nothing in `BANK`
 * and throws. Whoever renames a question has to change the lists as well.
 */
import { MEDIA_AREA } from '../data/media';
import type { SiteQuestion } from './question-type';
import { anyOf, oneOf, trueFalse } from './types/choice';
import { description } from './types/description';
import { essay } from './types/essay';
import { dragWords, embedded, missingWords } from './types/gaps';
import { markers } from './types/markers';
import { dragMatch, match } from './types/match';
import { numerical, shortAnswer } from './types/short';

/**
 * Each pair holds a kind of bridge and the statement that belongs to it. Both `kinds` and
 * `dragged` receive this same array, so a changed pair alters two questions, and code that sorted
 * the array in place for one would reorder it for the other. `EVERY_TYPE` and `TEN_TO_A_PAGE`
 * contain both questions, `MARKED_AT_ONCE` only `kinds`. The type is written out because the
 * compiler would otherwise infer lists of strings of any length instead of pairs.
 */
const BRIDGES: [string, string][] = [
  ['Arch', 'Pushes outwards'],
  ['Beam', 'Bends'],
  ['Suspension', 'Hangs from cables'],
];

/** All questions for quizzes, by name. */
export const BANK: Record<string, SiteQuestion | undefined> = {
  beam: shortAnswer('Which side of a loaded beam is stretched?', 'bottom'),
  stone: shortAnswer('What does stone bear badly: pushing or pulling?', 'pulling'),
  longest: shortAnswer('Which kind of bridge spans the widest gaps?', 'suspension'),
  arches: shortAnswer('What is the last stone of an arch called?', 'keystone'),
  span: shortAnswer('How many supports does the simplest beam need?', '2'),

  welcome: description('<p>Here is <b>every kind of question</b> there is. Take your time: nothing counts.</p>'),
  keystone: oneOf('<p>What holds an arch together?</p>', [
    { text: '<p>Its weight</p>', isRight: true, feedback: 'Yes: the stones press each other into place.' },
    { text: '<p>Glue</p>', feedback: 'It would not need any.' },
    { text: '<p>Ropes from above, which have to be tied anew each spring after the ice has gone</p>' },
  ]),
  materials: anyOf('<p>Which of these bear pulling?</p>', [
    { text: '<p>Steel</p>', isRight: true },
    { text: '<p>Stone</p>', feedback: 'It breaks.' },
    { text: '<p>Rope</p>', isRight: true },
    { text: '<p>Brick</p>' },
  ]),
  roman: trueFalse('<p>The Romans built arches.</p>', true, 'Many still stand.'),
  inline: shortAnswer('The stones between the two ends of an arch are called _____.', 'voussoirs', 'stones'),
  load: numerical('A beam of 6 m carries 2 kN on each metre. How much is that altogether?', 12, {
    display: 'select',
    names: ['kN', 'kg', 'm'],
  }),
  price: numerical('Three planks cost 4 € each. What do you pay?', 12, {
    display: 'typed',
    names: ['€'],
    isLeft: true,
  }),
  calculated: numerical('A cable of 8 m is cut into pieces of 0.5 m. How many are there?', 16, undefined, 'calculated'),
  length: numerical('A span is 40 m, and the arch rises by a quarter of it. How high is it?', 10, {
    display: 'radio',
    names: ['m', 'cm'],
  }),
  report: essay('Describe a bridge near you: <i>what</i> carries it?', { attachments: 3, maxWords: 100 }),
  notes: essay('Write down the steps of your calculation.', { format: 'monospaced' }),
  kinds: match('What does each kind of bridge do?', BRIDGES),
  embedded: embedded('An arch stands on two [[1]] and is made of [[2]]. It is [[3]] than a beam.', [
    { kind: 'text', right: 'abutments' },
    { kind: 'select', options: ['stone', 'rope', 'cloth'], right: 0 },
    { kind: 'radio', options: ['stronger', 'weaker'], right: 0 },
  ]),
  missing: missingWords('A beam is [[1]] below and [[2]] above.', ['stretched', 'pressed', 'twisted']),
  words: dragWords('The [[1]] of a bridge stand in the water, and the [[2]] lies on them. [[3]] bears pulling.', [
    { text: 'piers' },
    { text: 'deck' },
    { text: 'Steel', group: 2 },
    { text: 'cables' },
    { text: 'Stone', group: 2 },
  ]),
  picture: markers('Mark the parts of this bridge.', `${MEDIA_AREA}bridge.svg`, [
    { text: 'Deck', zone: { x: 300, y: 66, radius: 40 } },
    { text: 'Pier', zone: { x: 300, y: 190, radius: 45 } },
    { text: 'Water', zone: { x: 130, y: 250, radius: 40 } },
  ]),
  dragged: dragMatch('Match the bridges again, by dragging.', BRIDGES),
  random: match(
    'Which answer belongs to which question?',
    [
      ['Which side of a loaded beam is stretched?', 'bottom'],
      ['What is the last stone of an arch called?', 'keystone'],
    ],
    'randomsamatch',
  ),
};

/** The questions of a quiz with all types, page by page. */
export const EVERY_TYPE = [
  ['welcome', 'keystone', 'materials', 'roman', 'arches', 'inline'],
  ['load', 'price', 'calculated', 'length'],
  ['report', 'notes'],
  ['kinds', 'embedded', 'missing', 'random'],
  ['words', 'picture', 'dragged'],
];

/** The questions of a quiz without those that a teacher has to grade. */
export const MARKED_AT_ONCE = [
  ['keystone', 'arches', 'kinds'],
  ['load', 'words', 'embedded'],
];

/** The questions of a quiz with long pages that mix all types. */
export const TEN_TO_A_PAGE = [
  ['keystone', 'beam', 'materials', 'load', 'words', 'kinds', 'roman', 'embedded', 'picture', 'arches'],
  ['stone', 'length', 'dragged', 'longest', 'missing', 'calculated', 'random', 'span', 'report', 'inline'],
];

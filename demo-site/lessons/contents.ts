/*
 * Holds the pages of three lessons as data, built with helpers for content, questions, pairs and
 * structure. The order of a list matters: `next` depends on it, and the guards have to stand
 * between the start and the end of their cluster. Jumps given as text repeat the title of a page
 * in the same list, so a renamed page needs the same change in the jumps to it. Each branch ends
 * with a structure page that leads back to "Which way?", which makes the fork a loop until the
 * user takes the way over the river.
 */
import { ANYTHING_ELSE, content, Jumps, matching, type PageDraft, question, structure, Types } from './pages';

/**
 * A jump is more than navigation: without custom scoring, `isRight` derives from it whether an
 * answer is correct. `same` counts as wrong, and a jump to a title is right only if that page
 * comes later. So "True" at a guard is right, as it leads on to "The guards step aside", while a
 * wrong word for the keystone leads back to "What holds an arch". The numbers at the end of the
 * answers in `SHORT` matter only with custom scoring: the best answers give 3 + 2 + 5 = 10 points,
 * and "iron" instead of "steel" makes it 9.
 */
const { same, next, end, unseenInCluster } = Jumps;
const p = (text: string): string => `<p>${text}</p>`;

/** A lesson with all types of pages, a loop, a branch and a cluster. */
export const EVERY_TYPE: PageDraft[] = [
  content('On this bank', p('The river is 40 metres wide. <strong>How do we get over?</strong>'), {
    'Let us see': next,
  }),
  question(Types.trueFalse, 'Stone', p('Stone is strong when it is pressed.'), [
    ['True', next, p('It can carry a mountain.')],
    ['False', same, p('Think of what lies below a mountain.')],
  ]),
  content(
    'What holds an arch',
    p('Its stones lean on each other. The last one, at the top, is the <em>keystone</em>.'),
    { Understood: next },
  ),
  question(Types.text, 'At the top', p('What is the stone at the top of an arch called?'), [
    ['keystone', next, p('Without it, all others fall.')],
    [ANYTHING_ELSE, 'What holds an arch', p('Read the page before once more.')],
  ]),
  question(Types.choice, 'The longest', p('Which kind of bridge spans the most?'), [
    ['<p>A beam</p>', same],
    ['<p>An arch</p>', same],
    ['<p>A suspension bridge</p>', next, p('Two kilometres, and growing.')],
  ]),
  question(
    Types.choice,
    'What pulls',
    p('Which of these are pulled?'),
    [
      ['The main cable', next, 'It carries all the rest.'],
      ['The hangers', next, 'They carry the road.'],
      ['The towers', same, 'They are pressed.'],
    ],
    true,
  ),
  question(Types.number, 'Half of it', p('A tower stands in the middle of 40 metres. How long is each half?'), [
    ['20', next],
    [ANYTHING_ELSE, same, p('Share 40 by two.')],
  ]),
  matching(
    'Who is who',
    p('Which part does what?'),
    { Deck: 'carries the cars', Pier: 'stands in the water', Cable: 'pulls' },
    [p('You could build one.'), next],
    [p('Have another look.'), same],
  ),
  question(Types.essay, 'In your own words', p('Why does a square lean, and a triangle not?'), [['', next]]),
  content('Which way?', p('Have a look around, or go on.'), {
    'Along the cables': 'Cables',
    'Below the deck': 'Beams',
    'Over the river': 'Two guards',
  }),
  content('Cables', p('Each is made of <strong>thousands</strong> of wires.'), { 'Back to the fork': next }),
  structure(Types.endOfBranch, 'End of the cables', 'Which way?'),
  content('Beams', p('It is dark here, and a little damp.'), { 'Back to the fork': next }),
  structure(Types.endOfBranch, 'End of the beams', 'Which way?'),
  structure(Types.cluster, 'Two guards', unseenInCluster),
  question(Types.trueFalse, 'The first guard', p('A bridge needs room to grow on hot days.'), [
    ['True', 'The guards step aside'],
    ['False', same],
  ]),
  question(Types.trueFalse, 'The second guard', p('Wind can bring down a bridge.'), [
    ['True', 'The guards step aside'],
    ['False', same],
  ]),
  structure(Types.endOfCluster, 'The guards step aside', next),
  content('On the other bank', p('Here we are. Dry feet, too.'), { 'Have a rest': end }),
];

/** Three questions for all lessons that have no others. */
export const SHORT: PageDraft[] = [
  content(
    'Beams',
    p('A beam bends when you step on it: its upper side is pressed, its lower side is <strong>pulled</strong>.'),
    { Next: next },
  ),
  question(Types.choice, 'Below', p('What happens to the lower side of a beam?'), [
    ['It is pulled', next, 'So put the steel there.', 3],
    ['It is pressed', same, 'That is the upper side.', 0],
    ['Nothing', same, '', 0],
  ]),
  question(Types.text, 'Against it', p('Which metal helps concrete there?'), [
    ['steel', next, '', 2],
    ['iron', next, 'Nearly.', 1],
    [ANYTHING_ELSE, same, '', 0],
  ]),
  question(Types.number, 'Counting', p('Four beams, each with 3 rods. How many rods?'), [
    ['12', end, '', 5],
    [ANYTHING_ELSE, same, '', 0],
  ]),
];

/** A lesson about the forces in a truss. */
export const TRUSS: PageDraft[] = [
  content(
    'A bridge of triangles',
    p(
      'Press a square at its corner and it leans. A <strong>triangle</strong> stays as it is. So we build with triangles.',
    ),
    {
      'On to the rods': next,
      'I know all that': 'The lower rod',
    },
  ),
  content(
    'Push or pull',
    p('Every rod does one thing only: it is pushed or it is pulled. Where a rope would do, it is pulled.'),
    { Back: 'A bridge of triangles', 'Try it': next },
  ),
  question(
    Types.choice,
    'The lower rod',
    p('A weight stands on the tip of a triangle. What happens to the rod below?'),
    [
      ['It is pulled', next, p('The feet want to slide apart, and it holds them together.')],
      ['It is pushed', 'Push or pull', p('Imagine a rope in its place.')],
    ],
  ),
  question(
    Types.choice,
    'A rope will do',
    p('Which rods could be ropes?'),
    [
      ['The lower one', next, 'It is pulled.'],
      ['The left one', same, 'A rope would fold.'],
      ['The right one', same, 'A rope would fold.'],
    ],
    true,
  ),
  question(Types.number, 'How many?', p('Two triangles side by side share one rod. How many rods are there?'), [
    ['5', next, p('Three, and two more.')],
    [ANYTHING_ELSE, same],
  ]),
  content('Well carried', p('Now look for triangles on your way home.'), { Finish: end }),
];

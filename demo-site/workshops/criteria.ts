/** A criterion for assessing submissions. Its id is the one that the site uses. */
export interface Criterion {
  /**
   * Answers never hold this id. They are matched to criteria by their position in the list.
   */
  id: number;
  description: string;
  /** The maximum number of points. */
  max: number;
  /** Answers to choose from, if there are no points. */
  scale?: string;
  /**
   * If present, the points come from the level that was chosen and not from a `grade` field. The
   * best level needs as many points as `max` for the criterion to count in full.
   */
  levels?: { id: number; definition: string; points: number }[];
}

/** The reviewer's answers for each criterion, by field name. */
export type Answers = Record<string, string>[];

interface FormField {
  name: string;
  value: string;
}

/**
 * Numbers the levels upwards from `first` and gives them 0, 1, 2 and so on as points, so the
 * definitions have to go from worst to best. With `first` = 3320, the second definition gets the
 * id 3321 and 1 point.
 */
const levelsOf = (first: number, ...definitions: string[]): Criterion['levels'] =>
  definitions.map((definition, points) => ({ id: first + points, definition, points }));

/**
 * Changing the order within a list changes the meaning of answers that are already stored, because
 * these only know the position of their criterion.
 */
const CRITERIA: Record<string, Criterion[] | undefined> = {
  accumulative: [
    { id: 301, description: '<p>Does it explain why the bridge stands?</p>', max: 10 },
    { id: 302, description: '<p>Is it well written?</p>', max: 5 },
    { id: 303, description: '<p>The drawing</p>', max: 4, scale: 'Poor,Fair,Good,Excellent' },
  ],
  comments: [
    { id: 311, description: '<p>What did you understand for the first time?</p>', max: 1 },
    { id: 312, description: '<p>Where did you have to read twice?</p>', max: 1 },
  ],
  numerrors: [
    { id: 321, description: '<p>It says what the bridge is made of.</p>', max: 1 },
    { id: 322, description: '<p>It says where the weight goes.</p>', max: 1 },
    { id: 323, description: '<p>It has a drawing.</p>', max: 1 },
  ],
  rubric: [
    {
      id: 331,
      description: '<p>Explains the forces</p>',
      max: 3,
      levels: levelsOf(3310, 'Not at all', 'Names them', 'Shows where they go', 'Shows it so that one can feel it'),
    },
    {
      id: 332,
      description: '<p>Language</p>',
      max: 2,
      levels: levelsOf(3320, 'Hard to follow', 'Clear', 'Clear, and a pleasure'),
    },
  ],
};

/**
 * An unknown strategy has no criteria, which `gradeOf` rates with 100 per cent and `isComplete`
 * accepts as complete.
 */
export const criteriaOf = (strategy: string): Criterion[] => CRITERIA[strategy] ?? [];

/**
 * A level id that is missing or unknown counts as 0 points. Grades below 0 are raised to 0, such
 * as the -1 that `makeAnswers` gives for "numerrors".
 */
const pointsOf = ({ levels }: Criterion, answer: Record<string, string>): number =>
  levels
    ? (levels.find(({ id }) => id === Number(answer['chosenlevelid']))?.points ?? 0)
    : Math.max(Number(answer['grade'] ?? 0), 0);

/** The grade that results from the answers, in per cent. */
export function gradeOf(strategy: string, answers: Answers): number {
  const criteria = criteriaOf(strategy);
  // Comments carry no points, so they can't lower the grade. Without criteria, the division below
  // would be 0 / 0.
  if (strategy === 'comments' || !criteria.length) return 100;
  // Averages the share reached for each criterion, so all weigh the same whatever their `max`. A
  // missing answer counts as 0. Grades of 8, 5 and 3 for "accumulative" give 8/10 + 5/5 + 3/4 =
  // 2.55, and 255 / 3 = 85 per cent.
  return (
    (100 *
      criteria.reduce((sum, criterion, index) => sum + pointsOf(criterion, answers[index] ?? {}) / criterion.max, 0)) /
    criteria.length
  );
}

/** The answer that is required, for each grading strategy. */
const NEEDED: Record<string, string | undefined> = {
  accumulative: 'grade',
  comments: 'peercomment',
  numerrors: 'grade',
  rubric: 'chosenlevelid',
};

export function isComplete(strategy: string, answers: Answers): boolean {
  const needed = NEEDED[strategy];
  // Values are strings, so a grade of "0" counts as given, while an empty string or a missing
  // answer doesn't.
  return !needed || criteriaOf(strategy).every((_, index) => !!answers[index]?.[needed]);
}

/** Creates answers that a user of the class could have given. */
export function makeAnswers(strategy: string, seed: number): Answers {
  // The empty comment has to stay last: `% 3` below skips it for the strategy that requires
  // comments, so that the answers pass `isComplete`.
  const comments = [
    'I would like to see this bridge.',
    'The second sentence says it all.',
    'What happens in the wind?',
    '',
  ];
  return criteriaOf(strategy).map(({ max, levels }, index): Record<string, string> => {
    const peercomment = comments[(seed + index) % (strategy === 'comments' ? 3 : 4)];
    if (strategy === 'comments') return { peercomment };
    // Adding 1 leaves out the first level, so nobody gets 0 points. Seed 4 and index 1 with three
    // levels give (5 % 2) + 1 = 2, which is the level with the id 3322.
    if (levels) return { chosenlevelid: String(levels[((seed + index) % (levels.length - 1)) + 1].id) };
    // Takes up to 3 points off the maximum but leaves at least 1: seed 2, index 0 and a maximum of
    // 10 give "8". For "numerrors", every fourth sum of seed and index gives -1 and the others 1.
    return {
      grade: String(strategy === 'numerrors' ? ((seed + index) % 4 ? 1 : -1) : Math.max(max - ((seed + index) % 4), 1)),
      peercomment,
    };
  });
}

/** The form in which the site sends it: one list of fields, whose names end with the number of the criterion. */
export function describeForm(strategy: string, answers?: Answers) {
  const criteria = criteriaOf(strategy);
  const fields = criteria.flatMap(({ id, description, levels = [] }, index): FormField[] => [
    { name: `dimensionid__idx_${index}`, value: String(id) },
    { name: `description__idx_${index}`, value: description },
    ...(strategy === 'numerrors'
      ? [
          { name: `grade0__idx_${index}`, value: 'No' },
          { name: `grade1__idx_${index}`, value: 'Yes' },
        ]
      : []),
    ...levels.flatMap((level, position) => [
      { name: `levelid__idx_${index}__idy_${position}`, value: String(level.id) },
      { name: `definition__idx_${index}__idy_${position}`, value: level.definition },
    ]),
  ]);
  // There must not be more answers than criteria, since each answer looks up the criterion at its
  // position. The `gradeid` is derived from that criterion, such as 3010 for 301, and a grade of
  // "8" is sent as "8.00000".
  return {
    dimenssionscount: criteria.length,
    descriptionfiles: [],
    options: [],
    fields,
    current: (answers ?? []).flatMap((answer, index) => [
      { name: `gradeid__idx_${index}`, value: String(criteria[index].id * 10) },
      ...Object.entries(answer).map(([name, value]) => ({
        name: `${name}__idx_${index}`,
        value: name === 'grade' ? Number(value).toFixed(5) : value,
      })),
    ]),
    dimensionsinfo: criteria.map(({ id, max, scale }) => ({
      id,
      min: 0,
      max,
      weight: 1,
      ...(scale && { scale, scaleid: 3 }),
    })),
    warnings: [],
  };
}

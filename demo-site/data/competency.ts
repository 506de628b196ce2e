/** A competency of a framework, and the one above it. */
export interface SiteCompetency {
  id: number;
  shortname: string;
  idnumber: string;
  description: string;
  framework: number;
  parent?: number;
  related?: number[];
}

export interface SiteFramework {
  id: number;
  name: string;
  /** Whether students can see the whole framework. */
  isOpen: boolean;
}

export interface SitePlan {
  id: number;
  name: string;
  description: string;
  /** User name. */
  owner: string;
  /** 0 draft, 1 active, 2 complete, 3 waiting for review, 4 in review. */
  status: number;
  /** Due date, in days from now. */
  due?: number;
  template?: string;
  competencies: number[];
}

export interface SiteEvidence {
  identifier?: string;
  about?: string;
  description?: string;
  /** Name of the user who has given the rating, if it was not the site itself. */
  by?: string;
  grade?: number;
  note?: string;
  daysAgo: number;
}

/** The rating of a user for a competency. */
export interface SiteRating {
  /** Number of the option on the scale. 0 if there is no rating. */
  grade: number;
  /** 1 waiting for review, 2 in review. */
  review?: number;
  evidence?: SiteEvidence[];
}

export const SCALE = ['Not yet', 'Competent', 'Could teach it'];
/** Users are proficient from this option of the scale on. */
export const PROFICIENT = 2;

export const FRAMEWORKS: SiteFramework[] = [
  { id: 1, name: 'Engineering skills', isOpen: true },
  { id: 2, name: 'Out in the field', isOpen: false },
];

export const COMPETENCIES: SiteCompetency[] = [
  { id: 10, framework: 1, shortname: 'Statics', idnumber: 'ENG-1', description: '<p>Why things stand.</p>' },
  {
    id: 11,
    framework: 1,
    parent: 10,
    shortname: 'Sees the forces in a structure',
    idnumber: 'ENG-1.1',
    related: [21, 31],
    description:
      '<p>Tells of each part of a bridge whether it is pressed or pulled, and <b>what would happen without it</b>.</p>',
  },
  {
    id: 12,
    framework: 1,
    parent: 10,
    shortname: 'Calculates a beam',
    idnumber: 'ENG-1.2',
    description: '<p>Finds the point at which a beam breaks.</p>',
  },
  { id: 20, framework: 1, shortname: 'Design', idnumber: 'ENG-2', description: '' },
  {
    id: 21,
    framework: 1,
    parent: 20,
    shortname: 'Draws to scale',
    idnumber: 'ENG-2.1',
    related: [11],
    description: '<p>So that somebody else could build it.</p>',
  },
  { id: 22, framework: 1, parent: 20, shortname: 'Explains a design to others', idnumber: 'ENG-2.2', description: '' },
  { id: 31, framework: 2, shortname: 'Reads a map', idnumber: 'FIELD-1', description: '<p>Also in the rain.</p>' },
  { id: 32, framework: 2, shortname: 'Plans a tour', idnumber: 'FIELD-2', description: '<p>With a way back.</p>' },
];

export const PLANS: SitePlan[] = [
  {
    id: 1,
    owner: 'student',
    status: 1,
    due: 30,
    name: 'Become a bridge engineer',
    template: 'Engineer, first year',
    competencies: [11, 12, 21, 22],
    description: '<p>What you need before you build the first one. Ask for a review whenever you feel ready.</p>',
  },
  {
    id: 2,
    owner: 'student',
    status: 2,
    due: -40,
    name: 'Summer school',
    description: '<p>Two weeks by the river.</p>',
    competencies: [11, 31],
  },
  { id: 3, owner: 'student', status: 0, name: "Things I'd like to learn", description: '', competencies: [32] },
  { id: 4, owner: 'student', status: 3, due: 90, name: 'Field season', description: '', competencies: [31, 32] },
  {
    id: 5,
    owner: 'student',
    status: 4,
    name: 'In the laboratory',
    description: '<p>Nothing has been chosen yet.</p>',
    competencies: [],
  },
  {
    id: 6,
    owner: 'mei',
    status: 1,
    due: 30,
    name: 'Become a bridge engineer',
    template: 'Engineer, first year',
    description: '',
    competencies: [11, 12, 21, 22],
  },
];

/** The competencies that belong to the activities of a course. */
export const COURSE_COMPETENCIES: Record<number, Record<number, number[]> | undefined> = {
  2: { 11: [212, 224], 12: [213], 21: [224], 22: [] },
  3: { 31: [301], 32: [] },
};

/** Ratings by user name, and then by competency id. */
export const RATINGS: Record<string, Record<number, SiteRating> | undefined> = {
  student: {
    11: {
      grade: 2,
      evidence: [
        {
          identifier: 'evidence_manualoverrideincourse',
          about: 'Bridges and how they stand',
          by: 'teacher',
          grade: 2,
          note: 'You saw at once why the arch needs its keystone.\nWell done!',
          daysAgo: 3,
        },
        { identifier: 'evidence_coursemodulecompleted', about: 'Ten questions on beams', daysAgo: 9 },
        { description: 'A bridge of matches that carries two kilograms', by: 'student', daysAgo: 20 },
      ],
    },
    12: {
      grade: 1,
      review: 1,
      evidence: [
        { identifier: 'evidence_manualoverride', by: 'teacher', grade: 1, note: 'Nearly there.', daysAgo: 12 },
      ],
    },
    21: { grade: 3, review: 2, evidence: [{ identifier: 'evidence_competencyrule', grade: 3, daysAgo: 30 }] },
    31: { grade: 2, evidence: [{ identifier: 'evidence_coursecompleted', about: 'Mountains', grade: 2, daysAgo: 41 }] },
  },
  mei: { 11: { grade: 3 }, 12: { grade: 2 }, 21: { grade: 1, review: 1 } },
  samuel: { 11: { grade: 1 } },
};

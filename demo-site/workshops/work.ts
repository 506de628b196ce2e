import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { pdf } from '../data/courses/make';
import { ARCH } from '../data/courses/drawings';
import type { SiteUser } from '../data/users';
import { missingRecord } from '../refusal';
import type { DemoSite } from '../site';
import { type Answers, gradeOf, makeAnswers } from './criteria';
import { ASSESSMENT, EVALUATION, findWorkshop, SETUP, type SiteWorkshop, SUBMISSION } from './workshops';

/** A submission. Times are in seconds. */
export interface SiteSubmission {
  id: number;
  workshopid: number;
  authorid: number;
  title: string;
  /** HTML. A placeholder stands for the address of its pictures. */
  content: string;
  timecreated: number;
  timemodified: number;
  published: boolean;
  /** The grade that a teacher has set, in points. */
  gradeover?: number;
  gradeoverby?: number;
  feedbackauthor: string;
}

export interface SiteAssessment {
  id: number;
  submissionid: number;
  reviewerid: number;
  weight: number;
  /** Missing until the reviewer has sent them. */
  answers?: Answers;
  /** The grade that a teacher has set for the assessment, in per cent. */
  gradinggradeover?: number;
  gradinggradeoverby?: number;
  feedbackauthor: string;
  feedbackreviewer: string;
  timecreated: number;
  timemodified: number;
}

interface Work {
  submissions: SiteSubmission[];
  assessments: SiteAssessment[];
  /** Workshops for which the first submissions were created. */
  seeded: Set<number>;
}

const allWork = (): Work => ({ submissions: [], assessments: [], seeded: new Set() });
const HOUR = 3600;
export const now = (): number => Math.floor(Date.now() / 1000);

const TITLES = [
  'The bridge by the mill',
  'Two chains and a river',
  'Why an arch stands',
  'Wood, and a lot of it',
  'The bridge that sings',
];
const TEXTS = [
  '<p>It has one arch, and no stone of it is straight. Each leans on the next, and the last one leans on the hill.</p>',
  '<p>The road hangs on chains, the chains hang on towers, and the towers stand on rock. Nothing else holds it.</p>',
  '<p>Take away one stone, and all will fall. Leave them alone, and they stay for a thousand years.</p>',
  '<p>Every beam is as long as a tree, and every tree grew within sight of the river. It smells of tar in summer.</p>',
  '<p>When the wind comes from the lake, the cables hum. My grandmother knows the weather by their tune.</p>',
];

export const attachmentsArea = ({ id }: SiteSubmission): string => `/${id}/mod_workshop/submission_attachment/${id}/`;
export const contentArea = ({ id }: SiteSubmission): string => `/${id}/mod_workshop/submission_content/${id}/`;
export const feedbackArea = ({ id }: SiteAssessment): string => `/${id}/mod_workshop/overallfeedback_attachment/${id}/`;

/** All submissions and assessments of a workshop. The first call creates some for the class. */
export function workAt(site: DemoSite, workshop: SiteWorkshop): Pick<Work, 'submissions' | 'assessments'> {
  const work = site.state(allWork);
  if (!work.seeded.has(workshop.id)) {
    work.seeded.add(workshop.id);
    if (workshop.course.students.length > 10 && workshop.phase > SETUP) doHomework(site, workshop);
  }
  const submissions = work.submissions.filter(({ workshopid }) => workshopid === workshop.id);
  const ids = new Set(submissions.map(({ id }) => id));
  return { submissions, assessments: work.assessments.filter(({ submissionid }) => ids.has(submissionid)) };
}

/** @throws SiteRefusal If there is no such submission. */
export function findSubmission(site: DemoSite, id: number): { submission: SiteSubmission; workshop: SiteWorkshop } {
  const submission = site.state(allWork).submissions.find((candidate) => candidate.id === id);
  if (!submission) throw missingRecord('workshop_submissions');
  return { submission, workshop: findWorkshop(site, submission.workshopid) };
}

/** @throws SiteRefusal If there is no such assessment. */
export function findAssessment(
  site: DemoSite,
  id: number,
): { assessment: SiteAssessment; submission: SiteSubmission; workshop: SiteWorkshop } {
  const assessment = site.state(allWork).assessments.find((candidate) => candidate.id === id);
  if (!assessment) throw missingRecord('workshop_assessments');
  return { assessment, ...findSubmission(site, assessment.submissionid) };
}

export function addSubmission(
  site: DemoSite,
  { id: workshopid }: SiteWorkshop,
  author: SiteUser,
  title: string,
  content: string,
  time = now(),
): SiteSubmission {
  const { submissions } = site.state(allWork);
  const submission: SiteSubmission = {
    id: 8000 + submissions.length,
    workshopid,
    authorid: author.id,
    title,
    content,
    timecreated: time,
    timemodified: time,
    published: false,
    feedbackauthor: '',
  };
  submissions.push(submission);
  return submission;
}

/**
 * The grade that results from the assessments, in points. Null until a teacher has closed the assessment phase.
 */
export function calculatedGrade(
  { grade, phase, strategy }: SiteWorkshop,
  assessments: SiteAssessment[],
): number | null {
  const done = assessments.filter(({ answers, weight }) => answers && weight);
  const weights = done.reduce((sum, { weight }) => sum + weight, 0);
  if (phase < EVALUATION || !weights) return null;
  return Math.round(
    ((done.reduce((sum, { answers, weight }) => sum + weight * gradeOf(strategy, answers!), 0) / weights) * grade) /
      100,
  );
}

/** The grade for an assessment, in per cent. Null until a teacher has closed the assessment phase. */
export const gradingGradeOf = ({ phase }: SiteWorkshop, { id, answers }: SiteAssessment): number | null =>
  phase < EVALUATION || !answers ? null : 100 - (id % 5) * 10;

/**
 * Updates the time of the last change. It is always later than the previous one, so that two changes can be told apart.
 */
export function touch(item: { timemodified: number }): void {
  item.timemodified = Math.max(now(), item.timemodified + 1);
}

/**
 * Creates submissions for almost all users. Each user has also assessed those of the next two users in the list. The
 * first user has not done anything, so that tests can begin there: there is no submission from this user in the
 * submission phase, and no assessment in the assessment phase.
 */
function doHomework(site: DemoSite, workshop: SiteWorkshop): void {
  const { course, phase, strategy, submissiontypefile } = workshop;
  const authors = course.students
    .filter((_, index) => (phase === SUBMISSION ? index && index % 6 !== 5 : index % 10 !== 9))
    .map((name) => site.user(name));
  const submissions = authors.map((author, index) => {
    const text = TEXTS[index % TEXTS.length];
    const hasPicture = index % 5 === 1;
    const picture = hasPicture ? `<p><img src="${AREA_FILES_PLACEHOLDER}/arch.svg" alt="An arch"></p>` : '';
    const submission = addSubmission(
      site,
      workshop,
      author,
      TITLES[index % TITLES.length],
      text + picture,
      now() - (60 + index) * HOUR,
    );
    if (hasPicture) site.files.add(`${contentArea(submission)}arch.svg`, ARCH);
    if (submissiontypefile && index % 3 === 0)
      site.files.add(`${attachmentsArea(submission)}My bridge.pdf`, pdf('My bridge'));
    return phase <= EVALUATION
      ? submission
      : Object.assign(submission, {
          published: index % 7 === 2,
          feedbackauthor: '<p>Well seen. Next time, tell us what it sounds like.</p>',
          gradeoverby: site.user('teacher').id,
          gradeover: index % 6 ? undefined : 70,
        });
  });
  if (phase < ASSESSMENT) return;

  allocate(site, submissions).forEach((assessment, index) => {
    const position = authors.findIndex(({ id }) => id === assessment.reviewerid);
    const isDone = phase > ASSESSMENT ? position % 13 !== 5 : position > 0 && position % 3 !== 0;
    if (!isDone) return;
    Object.assign(assessment, {
      answers: makeAnswers(strategy, index),
      feedbackauthor: '<p>I have learned something.</p>',
      timemodified: assessment.timecreated + HOUR,
    });
  });
}

/** Assigns two submissions of other users to each author for assessment. */
export function allocate(site: DemoSite, submissions: SiteSubmission[]): SiteAssessment[] {
  const { assessments } = site.state(allWork);
  const first = assessments.length;
  submissions.forEach((submission, index) =>
    [1, 2].forEach((step) => {
      const { authorid: reviewerid } = submissions[(index + step) % submissions.length];
      if (reviewerid !== submission.authorid) {
        assessments.push({
          id: 6000 + assessments.length,
          submissionid: submission.id,
          reviewerid,
          weight: 1,
          feedbackauthor: '',
          feedbackreviewer: '',
          timecreated: now() - 30 * HOUR,
          timemodified: 0,
        });
      }
    }),
  );
  return assessments.slice(first);
}

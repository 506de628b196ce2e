/*
 * Makes the questions that the surveys share, and keeps the answers by user and survey. A group
 * becomes a flat run of questions, the group itself first and then its children, linked by ids in
 * both directions. Saving and reading pass the same factory to the state of the site, which is how
 * they reach the same map.
 */
import type { AddonModSurveyAnswer, AddonModSurveyQuestion } from '@/addons/mod/survey/types';
import type { DemoSite } from '../site';

const SCALE = 'Almost never,Seldom,Sometimes,Often,Almost always';

/** A group of questions. The type says what they ask for: actual experiences (1), preferred ones (2), or both (3). */
function group(id: number, type: number, text: string, intro: string, questions: string[]): AddonModSurveyQuestion[] {
  // The children take the ids right after that of the group: 10 with two questions gives 11 and
  // 12, and multi becomes '11,12'. The next group has to start beyond them.
  const ids = questions.map((_, index) => id + index + 1);
  return [
    { id, text, intro, type, options: SCALE, multi: ids.join(','), parent: 0 },
    ...questions.map((question, index) => ({
      id: ids[index],
      text: question,
      intro: '',
      type: 1,
      options: SCALE,
      multi: '',
      parent: id,
    })),
  ];
}

/** The questions that all surveys of the site have. */
export const SURVEY_QUESTIONS: AddonModSurveyQuestion[] = [
  ...group(10, 1, 'Relevance', 'In this online unit…', [
    'my learning focuses on issues that interest me.',
    'what I learn is important for my work.',
  ]),
  ...group(20, 3, 'Support', 'In this online unit…', ['the tutor encourages me to participate.']),
  {
    id: 30,
    text: 'How long did this survey take you to complete?',
    intro: '',
    type: 1,
    options: 'under 1 min,1-2 min,more than 2 min',
    multi: '',
    parent: 0,
  },
  { id: 31, text: 'Do you have any other comments?', intro: '', type: 0, options: '', multi: '', parent: 0 },
];

/** By "user name:survey id". */
const answers = (): Map<string, AddonModSurveyAnswer[]> => new Map();

export const answersOf = (site: DemoSite, username: string, surveyId: number): AddonModSurveyAnswer[] | undefined =>
  site.state(answers).get(`${username}:${surveyId}`);

export function saveAnswers(site: DemoSite, username: string, surveyId: number, given: AddonModSurveyAnswer[]): void {
  // Replaces the user's earlier answers to this survey as a whole; nothing is merged.
  site.state(answers).set(`${username}:${surveyId}`, given);
}

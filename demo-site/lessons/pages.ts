/** The parts of lesson pages, and short functions for writing them. */

/** The numbers that sites use for the types of pages. */
export const Types = {
  text: 1,
  trueFalse: 2,
  choice: 3,
  matching: 5,
  number: 8,
  essay: 10,
  content: 20,
  endOfBranch: 21,
  cluster: 30,
  endOfCluster: 31,
};

/** Special values for the page that follows an answer. */
export const Jumps = {
  same: 0,
  next: -1,
  end: -9,
  unseenInBranch: -50,
  randomPage: -60,
  randomBranch: -70,
  unseenInCluster: -80,
};

export interface SiteLessonAnswer {
  id: number;
  answer: string;
  response: string;
  jumpto: number;
  score: number;
}

export interface SiteLessonPage {
  id: number;
  title: string;
  qtype: number;
  contents: string;
  /** Whether several answers have to be chosen. */
  several: boolean;
  answers: SiteLessonAnswer[];
}

/** An answer: its text, the page that follows (by title or as a special value), the response, and the points. */
type AnswerDraft = [answer: string, jump: number | string, response?: string, score?: number];

export interface PageDraft {
  title: string;
  qtype: number;
  contents: string;
  several?: boolean;
  answers: AnswerDraft[];
}

/** Text of an answer that stands for all others. */
export const ANYTHING_ELSE = '@#wronganswer#@';

export const isQuestion = ({ qtype }: Pick<SiteLessonPage, 'qtype'>): boolean => qtype <= Types.essay;

export const content = (title: string, contents: string, buttons: Record<string, number | string>): PageDraft => ({
  title,
  qtype: Types.content,
  contents,
  answers: Object.entries(buttons),
});

export const question = (
  qtype: number,
  title: string,
  contents: string,
  answers: AnswerDraft[],
  several = false,
): PageDraft => ({ title, qtype, contents, answers, several });

/** A matching question. Its first two answers are the responses for correct and wrong solutions. */
export const matching = (
  title: string,
  contents: string,
  pairs: Record<string, string>,
  right: AnswerDraft,
  wrong: AnswerDraft,
): PageDraft => ({
  title,
  qtype: Types.matching,
  contents,
  answers: [right, wrong, ...Object.entries(pairs).map(([item, match]): AnswerDraft => [item, Jumps.same, match])],
});

/** A page that is never shown, and from which users are sent on. */
export const structure = (qtype: number, title: string, jump: number | string): PageDraft => ({
  title,
  qtype,
  contents: '',
  answers: [['', jump]],
});

/** @param firstId The first id for pages and answers. All of them get different ids. */
export function numberPages(drafts: PageDraft[], firstId: number): SiteLessonPage[] {
  const idOf = (index: number): number => firstId + index * 10;
  return drafts.map(({ title, qtype, contents, several = false, answers }, index) => ({
    id: idOf(index),
    title,
    qtype,
    contents,
    several,
    answers: answers.map(([answer, jump, response = '', score], place) => {
      const jumpto = typeof jump === 'number' ? jump : idOf(drafts.findIndex((page) => page.title === jump));
      return { id: idOf(index) + place + 1, answer, response, jumpto, score: score ?? (jumpto < 0 ? 1 : 0) };
    }),
  }));
}

import type { AddonModFeedbackItem } from '@/addons/mod/feedback/types';
import type { SiteModule } from '../data/courses';
import { CLASS } from '../data/users';
import type { DemoSite } from '../site';
import { choicesOf, itemsOf } from './questions';

/** Answers by item id, in the form in which the site stores them: "2" for one choice, or "1|3" for several. */
export type SiteAnswers = Record<number, string>;

export interface SiteResponse {
  id: number;
  username: string;
  answers: SiteAnswers;
  /** In seconds. */
  timemodified: number;
}

interface FeedbackState {
  finished: SiteResponse[];
  /** Responses that are not complete yet, by user name. */
  unfinished: Map<string, SiteResponse & { page: number }>;
}

const ANSWERED = 25;
const WORDS = ['Windy', 'Splendid', 'Long', 'Wet', 'Instructive'];

const feedbacks = (): Map<number, FeedbackState> => new Map();

export function responsesTo(site: DemoSite, { id, instance }: SiteModule): FeedbackState {
  const all = site.state(feedbacks);
  const state = all.get(instance) ?? {
    finished: id < 9240 ? [] : CLASS.slice(-ANSWERED).map((username, index) => makeResponse(instance, username, index)),
    unfinished: new Map(),
  };
  all.set(instance, state);
  return state;
}

/** Creates answers that a user of the class could have given. */
function makeResponse(feedbackId: number, username: string, index: number): SiteResponse {
  const answers = itemsOf(feedbackId)
    .filter(({ hasvalue }) => hasvalue)
    .map((item): [number, string] => [item.id, makeAnswer(item, index)]);
  return {
    id: feedbackId * 100 + index,
    username,
    answers: Object.fromEntries(answers),
    timemodified: Math.floor(Date.now() / 1000) - (index + 1) * 7200,
  };
}

function makeAnswer(item: AddonModFeedbackItem, index: number): string {
  if (item.typ === 'numeric') return String(1 + (index % 9));
  if (item.typ.startsWith('multichoice')) return String(1 + ((index * index) % choicesOf(item).length));
  return item.dependitem && index % 3 ? '' : WORDS[index % WORDS.length];
}

/** Converts the fields of a page that a user has sent into one answer for each item. */
export function collectAnswers(fields: { name: string; value: string }[]): SiteAnswers {
  const answers: SiteAnswers = {};
  for (const { name, value } of fields) {
    const [, type, id, index] = /^([a-z]+)_(\d+)(?:\[(\d+)\])?$/.exec(name) ?? [];
    if (!type) continue;
    const isFurther = index !== undefined && index !== '0';
    const before = answers[Number(id)];
    if (!isFurther) answers[Number(id)] = value === '0' && type.startsWith('multichoice') ? '' : value;
    else if (value !== '0') answers[Number(id)] = before ? `${before}|${value}` : value;
  }
  return answers;
}

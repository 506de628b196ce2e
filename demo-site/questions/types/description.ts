import type { SiteQuestion } from '../question-type';

/** A text between questions, which needs no answer. */
export const description = (text: string): SiteQuestion => ({
  type: 'description',
  behaviour: 'informationitem',
  maxMark: 0,
  mark: () => 0,
  isAnswered: () => false,
  isComplete: () => false,
  render: () => `<div class="qtext">${text}</div>`,
});

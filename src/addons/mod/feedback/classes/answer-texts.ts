/*
 * Turns answers stored on the device into readable texts, replacing option numbers by their
 * labels. If the questions can't be loaded, the raw values are shown without a question.
 */
import { toAnswerText } from '@/core/features/course/classes/answer-text';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModFeedbackOfflineResponse } from '../services/database';
import { AddonModFeedback } from '../services/feedback';
import { valuesByItem } from '../services/feedback/current-answers';
import { getItemForm } from './item-form';

/** The answers of a page, each with its question. */
export async function getAnswerTexts(page: AddonModFeedbackOfflineResponse, siteId: string): Promise<string[]> {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
  const { items } = await CoreUtils.ignoreErrors(AddonModFeedback.getItems(page.feedbackid, options), { items: [] });
  return [...valuesByItem([page])].flatMap(([id, values]) => {
    const item = items.find((candidate) => candidate.id === id);
    // Works on a copy, because building the form writes into the item it is given.
    const { choices } = (item && getItemForm({ ...item })) || {};
    // Stored values may be texts, so "2" is converted to match option 2. Option 0 means no answer
    // and is left out.
    const answers = choices
      ? choices.filter(({ value }) => value && values.map(Number).includes(value)).map(({ label }) => label)
      : values;
    const answer = answers.join(', ').trim();
    // the site fills in items of the type "info" by itself
    if (!answer || item?.typ === 'info') return [];
    return [item ? toAnswerText(item.name, answer) : answer];
  });
}

import { AddonModFeedbackOffline } from '../feedback-offline';
import type { AddonModFeedbackItem, AddonModFeedbackReadOptions } from '../../types';
import type { AddonModFeedbackOfflineResponse } from '../database';
import { getChoiceSubtype, LINE_SEP } from './choices';
import type { AddonModFeedbackReads } from './reads';

/** Sets the current answers of the items. Answers that wait on the device replace those of the site. Never fails. */
export async function fillValues(
  reads: AddonModFeedbackReads,
  feedbackId: number,
  items: AddonModFeedbackItem[],
  options: AddonModFeedbackReadOptions,
): Promise<AddonModFeedbackItem[]> {
  const answerable = items.filter(({ hasvalue }) => hasvalue);

  const current = await reads.getCurrentValues(feedbackId, options).catch(() => []);
  const values = new Map(current.map(({ item, value }) => [item, value]));
  for (const item of answerable) if (values.has(item.id)) item.rawValue = values.get(item.id);

  const stored = valuesByItem(
    await AddonModFeedbackOffline.getFeedbackResponses(feedbackId, options.siteId).catch(() => []),
  );
  for (const item of answerable) {
    const [first, ...others] = stored.get(item.id) ?? [];
    if (first === undefined) continue;
    const isList = item.typ === 'multichoice' && getChoiceSubtype(item) === 'c';
    item.rawValue = isList ? [first, ...others].filter((value) => Number(value) > 0).join(LINE_SEP) : first;
  }
  return items;
}

/**
 * The answers by the ids of their items. The names of the fields hold these ids, as in "multichoice_12[1]". Captchas
 * are left out.
 */
export function valuesByItem(pages: AddonModFeedbackOfflineResponse[]): Map<number, (string | number)[]> {
  const values = new Map<number, (string | number)[]>();
  for (const [name, value] of pages.flatMap(({ responses }) => Object.entries(responses))) {
    const id = parseInt(name.split('_')[1], 10);
    if (isNaN(id) || name.startsWith('captcha')) continue;
    values.set(id, [...(values.get(id) ?? []), value]);
  }
  return values;
}

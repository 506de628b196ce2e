import { askSite } from '@/core/classes/arrived';
import { updateStored } from '@/core/classes/site/invalidate';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModFeedbackOffline } from '../feedback-offline';
import type {
  AddonModFeedbackItem,
  AddonModFeedbackProcessPageResult,
  AddonModFeedbackReadOptions,
  AddonModFeedbackResponses,
} from '../../types';
import type { AddonModFeedbackOfflineResponse } from '../database';
import { getChoiceSubtype, LINE_SEP } from './choices';
import type { AddonModFeedbackCurrentValue, AddonModFeedbackReads } from './reads';

/**
 * Sets the current answers of the items. Answers that wait on the device replace those of the site. Rejects when the
 * site's answers can't be read on a bad line: a form that begins empty would be sent over them.
 */
export async function fillValues(
  reads: AddonModFeedbackReads,
  feedbackId: number,
  items: AddonModFeedbackItem[],
  options: AddonModFeedbackReadOptions,
): Promise<AddonModFeedbackItem[]> {
  const answerable = items.filter(({ hasvalue }) => hasvalue);
  const waiting = valuesByItem(
    await AddonModFeedbackOffline.getFeedbackResponses(feedbackId, options.siteId).catch(() => []),
  );

  const mayLackAnswers =
    options.readingStrategy !== CoreSitesReadingStrategy.ONLY_NETWORK && (waiting.size > 0 || !CoreNetwork.isOnline());
  const current = await askSite(() => reads.getCurrentValues(feedbackId, options)).catch((error: unknown) => {
    if (!mayLackAnswers) throw error;
    return [];
  });
  const values = new Map(current.map(({ item, value }) => [item, value]));
  // the site answers texts as HTML, and takes them as they are typed
  for (const item of answerable) if (values.has(item.id)) item.rawValue = CoreTextUtils.decodeHTML(values.get(item.id));

  for (const item of answerable) {
    const [first, ...others] = waiting.get(item.id) ?? [];
    if (first === undefined) continue;
    const isList = item.typ === 'multichoice' && getChoiceSubtype(item) === 'c';
    item.rawValue = isList ? [first, ...others].filter((value) => Number(value) > 0).join(LINE_SEP) : first;
  }
  return items;
}

/** Whether the site has taken a page that was sent with a step forward. If it wants the page again, it names none. */
export const hasMovedOn = ({ completed, jumpto }: AddonModFeedbackProcessPageResult, page: number): boolean =>
  completed || (jumpto ?? page) !== page;

/** Puts a page that has arrived into the stored answers of the site. */
export async function storeAnswers(
  reads: AddonModFeedbackReads,
  feedbackId: number,
  responses: AddonModFeedbackResponses,
  { completed, jumpto }: AddonModFeedbackProcessPageResult,
  siteId?: string,
): Promise<void> {
  const given = valuesByItem([{ responses }]);
  const newer = Array.from(given, ([item, values]) => ({
    item,
    value: CoreTextUtils.escapeHTML(joinValues(values)),
  }));
  await updateStored<{ responses?: AddonModFeedbackCurrentValue[] }>(
    reads.getCurrentValuesDataCacheKey(feedbackId),
    (answer) => ({
      ...answer,
      responses: [...(answer.responses ?? []).filter(({ item }) => !given.has(item)), ...newer],
    }),
    siteId,
  );
  const gopage = completed ? 0 : (jumpto ?? 0);
  await updateStored<object>(reads.getResumePageDataCacheKey(feedbackId), (answer) => ({ ...answer, gopage }), siteId);
}

/** The answer to a question as sites write it. */
export const joinValues = (values: (string | number)[]): string =>
  values.length > 1 ? values.filter((choice) => Number(choice) > 0).join(LINE_SEP) : String(values[0]);

/**
 * The answers by the ids of their items. The names of the fields hold these ids, as in "multichoice_12[1]". Captchas
 * are left out.
 */
export function valuesByItem(
  pages: Pick<AddonModFeedbackOfflineResponse, 'responses'>[],
): Map<number, (string | number)[]> {
  const values = new Map<number, (string | number)[]>();
  for (const [name, value] of pages.flatMap(({ responses }) => Object.entries(responses))) {
    const id = parseInt(name.split('_')[1], 10);
    if (isNaN(id) || name.startsWith('captcha')) continue;
    values.set(id, [...(values.get(id) ?? []), value]);
  }
  return values;
}

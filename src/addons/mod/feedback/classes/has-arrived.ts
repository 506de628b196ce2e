import { askSite } from '@/core/classes/arrived';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModFeedbackOfflineResponse } from '../services/database';
import { AddonModFeedback } from '../services/feedback';
import { joinValues, valuesByItem } from '../services/feedback/current-answers';
import type { AddonModFeedbackFeedback } from '../types';
import { CURRENT_TIME } from './item-form';

/**
 * Whether the last response that the user has finished on the site holds the pages that wait on the device. On a bad
 * line, the last page may arrive without the app getting the site's answer. If the page were sent again, it would begin
 * a second response with nothing but this page.
 */
export async function hasArrived(
  { id, coursemodule: cmId }: AddonModFeedbackFeedback,
  pages: AddonModFeedbackOfflineResponse[],
  siteId: string,
): Promise<boolean> {
  const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  // the user has begun another response, so this one was not finished
  if (await AddonModFeedback.getCurrentCompletedTimeModified(id, options)) return false;

  const last = await askSite(() => AddonModFeedback.getCurrentValues(id, options));
  const values = new Map(last.map(({ item, value }) => [item, value]));
  return [...valuesByItem(pages)].every(([item, given]) => isSame(given, values.get(item)));
}

function isSame(given: (string | number)[], value: string | number = ''): boolean {
  const text = joinValues(given);
  return text === CURRENT_TIME || simplify(text) === simplify(String(value));
}

/**
 * Makes two texts comparable. Sites change spaces and special characters, and write "nothing chosen" as "0" or as an
 * empty text.
 */
const simplify = (text: string): string =>
  text === '0' ? '' : CoreTextUtils.decodeHTMLEntities(text).replace(/\s/g, '');

import { askSite } from '@/core/classes/arrived';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModFeedbackOfflineResponse } from '../services/database';
import { AddonModFeedback } from '../services/feedback';
import { LINE_SEP } from '../services/feedback/choices';
import { valuesByItem } from '../services/feedback/current-answers';
import type { AddonModFeedbackFeedback } from '../types';
import { CURRENT_TIME } from './item-form';

/**
 * Whether pages that wait on the device are in the last response that has ended: on a bad line, the answer to the last page gets lost after
 * the page has arrived. Sent again, it would begin another response, with nothing but this page.
 */
export async function hasArrived(
  { id, coursemodule: cmId }: AddonModFeedbackFeedback, pages: AddonModFeedbackOfflineResponse[], siteId: string,
): Promise<boolean> {
  const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  if (await AddonModFeedback.getCurrentCompletedTimeModified(id, options)) return false; // another one goes on

  const last = await askSite(() => AddonModFeedback.getCurrentValues(id, options));
  const values = new Map(last.map(({ item, value }) => [item, value]));
  return [...valuesByItem(pages)].every(([item, given]) => isSame(given, values.get(item)));
}

function isSame(given: (string | number)[], value: string | number = ''): boolean {
  const text = given.length > 1 ? given.filter((choice) => Number(choice) > 0).join(LINE_SEP) : String(given[0]);
  return text === CURRENT_TIME || simplify(text) === simplify(String(value));
}

/** Sites keep texts in their own way, and no choice as 0 or as nothing. */
const simplify = (text: string): string => text === '0' ? '' : CoreTextUtils.decodeHTMLEntities(text).replace(/\s/g, '');

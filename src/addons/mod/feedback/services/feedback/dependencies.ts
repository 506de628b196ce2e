import type { AddonModFeedbackItem } from '../../types';
import { cutArrangement, getChoiceSubtype, getChoiceText, LINE_SEP, MULTICHOICERATED_VALUE_SEP } from './choices';

/**
 * Whether an item is shown, given the answers to earlier ones. It is always shown when the item that it depends on is
 * not among the earlier ones, but on the same page.
 */
export function checkDependencyItem(
  earlierItems: AddonModFeedbackItem[],
  { dependitem, dependvalue }: AddonModFeedbackItem,
): boolean {
  const item = earlierItems.find(({ id }) => id === dependitem);
  if (!item) return true;
  if (item.typ === 'label') return false;
  if (item.typ === 'multichoice' || item.typ === 'multichoicerated')
    return compareDependItemMultichoice(item, dependvalue);
  return item.rawValue !== undefined && String(item.rawValue) === String(dependvalue);
}

/** Whether the choice with this label is selected. */
export function compareDependItemMultichoice(item: AddonModFeedbackItem, dependValue: string): boolean {
  const selected =
    getChoiceSubtype(item) === 'c' ? String(item.rawValue ?? '').split(LINE_SEP) : [String(item.rawValue || '')];
  return cutArrangement(getChoiceText(item))
    .split(LINE_SEP)
    .some((line, index) => {
      const label = item.typ === 'multichoicerated' ? (line.split(MULTICHOICERATED_VALUE_SEP)[1] ?? '') : line;
      return selected.includes(String(index + 1)) && label.trim() === dependValue;
    });
}

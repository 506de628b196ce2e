import type { AddonModFeedbackItem, AddonModFeedbackPageItems } from '../../types';
import { checkDependencyItem } from './dependencies';

/** Works out which items a page shows, for times when the site can't be asked. The items must have their answers. */
export function getPageFromItems(items: AddonModFeedbackItem[], page: number): AddonModFeedbackPageItems {
  const pages: AddonModFeedbackItem[][] = [[]];
  for (const item of items) {
    if (item.typ === 'pagebreak') pages.push([]);
    else pages.at(-1)!.push(item);
  }
  const earlier = pages.slice(0, page).flat();
  return {
    items: (pages[page] ?? []).filter(
      (item) => !(item.dependitem > 0) || !earlier.length || checkDependencyItem(earlier, item),
    ),
    hasprevpage: page > 0,
    hasnextpage: page < pages.length - 1,
  };
}

import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModDataEntryAction, AddonModDataRenderMode } from '../../constants';
import type { AddonModDataListPosition } from '../../types';

/**
 * Marks a place in a template where the app inserts one of its components. It only refers to data that the page has,
 * and contains none itself. So if a user writes such a mark into a template or an entry, this reveals nothing that
 * others can't see anyway.
 */
export type AddonModDataPlaceholder =
  | { element: 'field'; field: number; mode: AddonModDataRenderMode; entry?: number }
  | ({
      element: 'action';
      action: AddonModDataEntryAction;
      entry: number;
      mode: AddonModDataRenderMode;
    } & AddonModDataListPosition)
  | { element: 'author'; part: 'firstname' | 'lastname' };

const ATTRIBUTE = 'data-addon-mod-data';
export const PLACEHOLDER_SELECTOR = `span[${ATTRIBUTE}]`;

export const writePlaceholder = (placeholder: AddonModDataPlaceholder): string =>
  `<span ${ATTRIBUTE}="${CoreTextUtils.escapeHTML(JSON.stringify(placeholder))}"></span>`;

export const readPlaceholder = (element: Element): Partial<AddonModDataPlaceholder> =>
  CoreTextUtils.parseJSON<AddonModDataPlaceholder | null>(element.getAttribute(ATTRIBUTE) ?? '', null) ?? {};

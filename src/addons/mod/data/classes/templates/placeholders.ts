import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModDataEntryAction, AddonModDataRenderMode } from '../../constants';
import type { AddonModDataListPosition } from '../../types';

/**
 * Says which of the app's elements belongs in a place of a template. It names what the page has, and holds nothing else: whoever writes
 * one into a template or an entry gets no more than everybody sees.
 */
export type AddonModDataPlaceholder =
  | { element: 'field'; field: number; mode: AddonModDataRenderMode; entry?: number }
  | { element: 'action'; action: AddonModDataEntryAction; entry: number; mode: AddonModDataRenderMode } & AddonModDataListPosition
  | { element: 'author'; part: 'firstname' | 'lastname' };

const ATTRIBUTE = 'data-addon-mod-data';
export const PLACEHOLDER_SELECTOR = `span[${ATTRIBUTE}]`;

export const writePlaceholder = (placeholder: AddonModDataPlaceholder): string =>
  `<span ${ATTRIBUTE}="${CoreTextUtils.escapeHTML(JSON.stringify(placeholder))}"></span>`;

export const readPlaceholder = (element: Element): Partial<AddonModDataPlaceholder> =>
  CoreTextUtils.parseJSON<AddonModDataPlaceholder | null>(element.getAttribute(ATTRIBUTE) ?? '', null) ?? {};

import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';

/**
 * Reads the display options of a resource, which the site stores as text. A text that can't be read counts as no
 * options.
 */
export function readDisplayOptions<T extends object>(text?: string): Partial<T> {
  return (text && CoreTextUtils.unserialize<Partial<T> | null>(text)) || {};
}

/** Whether an option is on. Options that the site doesn't mention are on, too. */
export const isShown = (option: unknown): boolean => option === undefined || CoreUtils.isTrueOrOne(option);

import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';

/** Reads how a resource is to be shown out of the text in which the site keeps it. A text that can't be read says nothing. */
export function readDisplayOptions<T extends object>(text?: string): Partial<T> {
  return (text && CoreTextUtils.unserialize<Partial<T> | null>(text)) || {};
}

/** Whether to show what an option is about: yes, unless the site says no. */
export const isShown = (option: unknown): boolean => option === undefined || CoreUtils.isTrueOrOne(option);

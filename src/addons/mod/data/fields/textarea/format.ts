import { CoreTextFormat } from '@/core/services/text-utils';
import type { AddonModDataEntryContent } from '../../types';

/** The format of a text, which the site keeps beside it. */
export const formatOf = ({ content1 }: AddonModDataEntryContent = {}): number =>
  content1 ? Number(content1) : CoreTextFormat.FORMAT_HTML;

/** Whether a text is no HTML, such as Markdown. It is edited and sent as it was written. */
export const isPlain = (content?: AddonModDataEntryContent): boolean =>
  formatOf(content) !== CoreTextFormat.FORMAT_HTML;

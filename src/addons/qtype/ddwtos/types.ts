import type { CoreQuestionShownRecord } from '@/core/features/question/types';

export interface AddonQtypeDdwtosQuestionData extends CoreQuestionShownRecord {
  /** HTML of the words to choose from. */
  answers?: string;
  /** Whether nothing can be moved. */
  readOnly?: boolean;
}

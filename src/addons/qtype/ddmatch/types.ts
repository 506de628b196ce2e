import type { CoreQuestionShownRecord } from '@/core/features/question/types';

export interface AddonQtypeDdmatchQuestionData extends CoreQuestionShownRecord {
  /** HTML of the items to choose from. */
  answers?: string;
  /** Whether nothing can be moved. */
  readOnly?: boolean;
}

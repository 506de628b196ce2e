import type { CoreQuestionRecord } from '@/core/features/question/types';

export interface AddonQtypeDdMarkerQuestionData extends CoreQuestionRecord {
  /** HTML of the picture, the markers and the fields that say where they are. */
  ddArea?: string;
  /** Whether nothing can be moved. */
  readOnly?: boolean;
}

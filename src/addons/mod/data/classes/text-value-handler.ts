/*
 * Form and offline handling for fields whose value is one text. The form control is found through
 * controlName(field), while the stored text is the entry's content.
 */
import type {
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../types';
import { AddonModDataFieldBaseHandler } from './base-field-handler';
import { controlName } from './control-name';

/** Base class for field types whose value is a single text. */
export abstract class AddonModDataTextValueBaseHandler extends AddonModDataFieldBaseHandler {
  getFieldEditData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataFieldEditData[] {
    return [{ fieldid: field.id, value: inputData[controlName(field)] || '' }];
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // Both sides get the same fallback, so a missing control value and an entry without content
    // count as unchanged.
    return (inputData[controlName(field)] || '') !== (originalData?.content || '');
  }

  overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    // Changes originalContent in place and returns that same object.
    return Object.assign(originalContent, { content: offlineContent[''] || '' });
  }
}

import type { Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreFileEntry } from '@/core/services/file-helper';
import type {
  AddonModDataEditItem, AddonModDataEntryContent, AddonModDataFieldEditData, AddonModDataFieldRecord, AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../types';

/**
 * Knows one type of fields. What a handler leaves out has no meaning for its type.
 *
 * Controls of a field are called "f_" and the field's id, with a suffix if there are several.
 */
export interface AddonModDataFieldHandler extends CoreDelegateHandler {
  /** As the site calls the type, such as "checkbox". */
  type: string;

  /** What draws a field in every mode. It extends `AddonModDataFieldPluginBaseComponent`. */
  getComponent?(field: AddonModDataFieldRecord): Type<unknown> | undefined | Promise<Type<unknown> | undefined>;
  /** What the user searches for in the field. */
  getFieldSearchData?(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataSearchItem[];
  /** What is sent of the field, or kept on the device. */
  getFieldEditData?(
    field: AddonModDataFieldRecord, inputData: AddonModDataFormValues, originalData?: AddonModDataEntryContent,
  ): AddonModDataFieldEditData[];
  /** The files in the form. Only types that have files have this function. */
  getFieldEditFiles?(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues, originalData?: AddonModDataEntryContent): CoreFileEntry[];
  hasFieldDataChanged?(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues, originalData?: AddonModDataEntryContent): boolean;
  /** Why the site would not accept the field. Asked when the site can't be. */
  getFieldsNotifications?(field: AddonModDataFieldRecord, inputData?: AddonModDataEditItem[]): string | undefined;
  /**
   * The content as it will be once what waits on the device is sent.
   *
   * @param offlineContent The values by subfield.
   */
  overrideData?(
    originalContent: AddonModDataEntryContent, offlineContent: Record<string, unknown>, offlineFiles?: CoreFileEntry[],
  ): AddonModDataEntryContent | undefined;
}

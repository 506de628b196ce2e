import type { Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreFileEntry } from '@/core/services/file-helper';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../types';

/**
 * Handles one type of fields. Functions that are missing in a handler are not needed for its type.
 *
 * The controls of a field have the name "f_" and the id of the field. If there are several, a suffix follows.
 */
export interface AddonModDataFieldHandler extends CoreDelegateHandler {
  /** Name of the type on the site, such as "checkbox". */
  type: string;

  /** The component that shows the field in all modes. It must extend `AddonModDataFieldPluginBaseComponent`. */
  getComponent?(field: AddonModDataFieldRecord): Type<unknown> | undefined | Promise<Type<unknown> | undefined>;
  /** What the user is searching for in this field. */
  getFieldSearchData?(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataSearchItem[];
  /** The values of the field as they are sent to the site or stored on the device. */
  getFieldEditData?(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): AddonModDataFieldEditData[];
  /** The files in the form. Only exists for types that have files. */
  getFieldEditFiles?(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): CoreFileEntry[];
  hasFieldDataChanged?(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean;
  /** The reason why the site would refuse the values, if any. Used when there is no connection. */
  getFieldsNotifications?(field: AddonModDataFieldRecord, inputData?: AddonModDataEditItem[]): string | undefined;
  /**
   * The content of the field, changed by the values that are stored on the device but not sent yet.
   *
   * @param offlineContent The stored values by subfield.
   */
  overrideData?(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
    offlineFiles?: CoreFileEntry[],
  ): AddonModDataEntryContent | undefined;
}

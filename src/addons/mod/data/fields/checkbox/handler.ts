/*
 * Translates between the array of selected options in the form and the single text in an entry,
 * joined with `##`. Comparison and offline override both join the array first, so they work on the
 * same form as the stored content. Values that aren't arrays count as no selection.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataFieldBaseHandler, mustSupplyValue } from '../../classes/base-field-handler';
import { controlName } from '../../classes/control-name';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../../types';

/** Separates the selected options in the value. */
const SEPARATOR = '##';

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** A field in which several options can be selected. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldCheckboxHandlerService extends AddonModDataFieldBaseHandler {
  name = 'AddonModDataFieldCheckboxHandler';
  type = 'checkbox';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/checkbox')).AddonModDataFieldCheckboxComponent;
  }

  override getFieldSearchData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataSearchItem[] {
    const items = super.getFieldSearchData(field, inputData);
    const allRequired = controlName(field, 'allreq');
    // The flag narrows a search and isn't one by itself, so it is left out when the base handler
    // finds nothing to search for.
    return items.length && inputData[allRequired] ? [...items, { name: allRequired, value: true }] : items;
  }

  getFieldEditData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataFieldEditData[] {
    return [{ fieldid: field.id, value: listOf(inputData[controlName(field)]) }];
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // Order counts: `['b', 'a']` differs from `a##b`. An empty selection joins to empty text and
    // so equals missing content.
    return listOf(inputData[controlName(field)]).join(SEPARATOR) !== (originalData?.content ?? '');
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // The value is JSON text here, so an empty selection is the two characters `[]` and not empty
    // text.
    const isEmpty = field.required && inputData.at(0)?.value === '[]';
    return isEmpty ? mustSupplyValue() : super.getFieldsNotifications(field, inputData);
  }

  overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    // This changes `originalContent` itself and returns the same object.
    return Object.assign(originalContent, { content: listOf(offlineContent['']).join(SEPARATOR) });
  }
}

export const AddonModDataFieldCheckboxHandler = makeSingletonProxy(AddonModDataFieldCheckboxHandlerService);

/*
 * Converts positions between the form, the site and the entries stored offline. A position
 * consists of two subfields, "0" and "1", which correspond to content and content1 of an entry, in
 * this order. Texts are normalized before they are sent, but compared as numbers, so that another
 * notation of the same position is no change.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonModDataFieldBaseHandler, mustSupplyValue } from '../../classes/base-field-handler';
import { controlName } from '../../classes/control-name';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../../types';
import { normalizeCoordinate, readCoordinate } from './coordinate';

/** The subfields for latitude and longitude. */
const SUBFIELDS = ['0', '1'];

/** A geographical position. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldLatlongHandlerService extends AddonModDataFieldBaseHandler {
  name = 'AddonModDataFieldLatlongHandler';
  type = 'latlong';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/latlong')).AddonModDataFieldLatlongComponent;
  }

  getFieldEditData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataFieldEditData[] {
    // Gives two items even if the inputs are empty, so that a position can be cleared.
    return SUBFIELDS.map((subfield) => ({
      fieldid: field.id,
      subfield,
      value: normalizeCoordinate(inputData[controlName(field, subfield)]),
    }));
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData: AddonModDataEntryContent = {},
  ): boolean {
    const { content, content1 } = originalData;
    const original = [content, content1];
    // One differing subfield is enough. "1,50" and a stored "1.5" are both read as 1.5 and count
    // as equal, and an empty input equals missing content.
    return SUBFIELDS.some((subfield, index) => {
      const value = inputData[controlName(field, subfield)];
      // a text that isn't a number counts as a change as well, so that the site gets it and reports the mistake
      return (
        readCoordinate(value) !== readCoordinate(original[index]) || (!!value && readCoordinate(value) === undefined)
      );
    });
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // Counts the filled subfields. An empty text may arrive in its JSON form, which is two
    // quotation marks, so this is left out too.
    const count = inputData.filter(({ value }) => value && value !== '""').length;
    // Half a position is refused even if the field is optional. With no subfield filled, only a
    // required field gives a message.
    if (count === 1) return Translate.instant('addon.mod_data.latlongboth');
    return field.required && !count ? mustSupplyValue() : undefined;
  }

  overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    // A subfield that is missing offline becomes an empty text and replaces the original one. The
    // original object itself is changed and returned.
    const [content, content1] = SUBFIELDS.map((subfield) => String(offlineContent[subfield] ?? ''));
    return Object.assign(originalContent, { content, content1 });
  }
}

export const AddonModDataFieldLatlongHandler = makeSingletonProxy(AddonModDataFieldLatlongHandlerService);

/*
 * Converts between the date text of the form, the separate year, month and day that are sent, and
 * the seconds in an entry's content. `dayOfText` cuts the form's text to the date, so a time after
 * it has no effect. `overrideData` goes the other way, from the three offline parts back to
 * seconds.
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
import { dayOfContent, dayOfText } from './day';

const PARTS = ['year', 'month', 'day'];

/** A date. It is sent to the site as day, month and year. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldDateHandlerService extends AddonModDataFieldBaseHandler {
  name = 'AddonModDataFieldDateHandler';
  type = 'date';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/date')).AddonModDataFieldDateComponent;
  }

  override getFieldSearchData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataSearchItem[] {
    const text = inputData[controlName(field)];
    const isUsed = controlName(field, 'z');
    // A date alone is no condition, because the component fills one in when the search opens. The
    // `z` value has to be set too.
    if (!inputData[isUsed] || typeof text !== 'string') return [];
    const [year, month, day] = dayOfText(text).split('-');
    return [
      { name: controlName(field, 'y'), value: year },
      { name: controlName(field, 'm'), value: month },
      { name: controlName(field, 'd'), value: day },
      { name: isUsed, value: 1 },
    ];
  }

  getFieldEditData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataFieldEditData[] {
    const text = inputData[controlName(field)];
    if (typeof text !== 'string') return [];
    const values = dayOfText(text).split('-');
    // Cleared text splits into one empty part, and the fallback fills the others, so three empty
    // values are sent.
    return PARTS.map((subfield, index) => ({ fieldid: field.id, subfield, value: values[index] ?? '' }));
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // Both sides become a plain date or empty text: content `1715212800` equals
    // `2024-05-09T00:00:00.000Z`.
    return dayOfText(inputData[controlName(field)]) !== dayOfContent(originalData?.content);
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // Parts are found by position, not by subfield, so the items must keep the order of `PARTS`.
    return field.required && !PARTS.every((_, index) => inputData.at(index)?.value) ? mustSupplyValue() : undefined;
  }

  overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    const { year, month, day } = offlineContent;
    // `Date.UTC` counts months from 0, so `05` becomes 4.
    const midnight = Date.UTC(parseInt(String(year), 10), parseInt(String(month), 10) - 1, parseInt(String(day), 10));
    // Without the check for an empty day, the content would become the text `NaN`.
    return Object.assign(originalContent, { content: day ? String(Math.floor(midnight / 1000)) : '' });
  }
}

export const AddonModDataFieldDateHandler = makeSingletonProxy(AddonModDataFieldDateHandlerService);

/*
 * Sends, searches and compares the values of number fields. They all pass through one function,
 * which yields a number, an empty text, or the trimmed text if it isn't a number. Checks for
 * emptiness therefore compare with the empty text instead of testing for a falsy value, which
 * would lose 0.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { controlName } from '../../classes/control-name';
import type {
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../../types';
import { AddonModDataFieldTextHandlerService } from '../text/handler';

/** A number. 0 is a valid value, so it must not be treated as empty. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldNumberHandlerService extends AddonModDataFieldTextHandlerService {
  override name = 'AddonModDataFieldNumberHandler';
  override type = 'number';

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/number')).AddonModDataFieldNumberComponent;
  }

  override getFieldSearchData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataSearchItem[] {
    const name = controlName(field);
    const value = readNumber(inputData[name]);
    // An empty input adds no search condition, but 0 does.
    return value === '' ? [] : [{ name, value }];
  }

  override getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataFieldEditData[] {
    // An empty input is sent as well, so that a stored number can be cleared.
    return [{ fieldid: field.id, value: readNumber(inputData[controlName(field)]) }];
  }

  override hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // Compares by value: "5.0" and a stored "5" are both 5, so nothing has changed.
    return readNumber(inputData[controlName(field)]) !== readNumber(originalData?.content);
  }

  override overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    // Only a missing value becomes empty here. A 0 stored offline is kept as "0".
    return Object.assign(originalContent, { content: String(offlineContent[''] ?? '') });
  }
}

export const AddonModDataFieldNumberHandler = makeSingletonProxy(AddonModDataFieldNumberHandlerService);

/** Text that isn't a number is sent as it is, so that the site reports the mistake. */
function readNumber(value: unknown): string | number {
  const text = String(value ?? '').trim();
  // An empty text would become 0 here, which is why the next line checks the text first. "1,5"
  // gives NaN and stays a text.
  const number = Number(text);
  return text === '' || isNaN(number) ? text : number;
}

/*
 * Handles URL fields on top of the text field handler: it loads their component on demand, turns
 * the form value into data to send, and puts offline values back into an entry. Both directions
 * use subfield '0'.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { controlName } from '../../classes/control-name';
import type {
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../../types';
import { AddonModDataFieldTextHandlerService } from '../text/handler';

/** A web address. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldUrlHandlerService extends AddonModDataFieldTextHandlerService {
  override name = 'AddonModDataFieldUrlHandler';
  override type = 'url';

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/url')).AddonModDataFieldUrlComponent;
  }

  override getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
  ): AddonModDataFieldEditData[] {
    const value = inputData[controlName(field)];
    // The result has one item even if the form has no text for the field: " a.example " gives
    // "a.example", and a missing value gives an empty text.
    return [{ fieldid: field.id, subfield: '0', value: typeof value === 'string' ? value.trim() : '' }];
  }

  override overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    // Changes the object passed in and returns it; properties other than content stay.
    return Object.assign(originalContent, { content: offlineContent['0'] || '' });
  }
}

export const AddonModDataFieldUrlHandler = makeSingletonProxy(AddonModDataFieldUrlHandlerService);

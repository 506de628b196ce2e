/*
 * Registers the handlers from `fieldHandlers()` and passes each call to the handler method of the
 * same name, chosen by the `type` of the field record. Where a call yields nothing, the list
 * methods answer an empty list, the change check answers `false`, and the offline merge answers
 * the content it was given. Only the component lookup waits for the handlers to be ready. Code
 * that uses the other methods has to await `whenHandlersUpdated()` first, as `applyOfflineActions`
 * does.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreDelegate } from '@/core/classes/delegate';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModDataFieldHandler } from '../classes/field-handler';
import { fieldHandlers } from '../fields/handlers';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSearchItem,
} from '../types';
import { AddonModDataDefaultFieldHandler } from './handlers/default-field';

export type { AddonModDataFieldHandler } from '../classes/field-handler';

/** Passes calls for a field on to the handler of its type. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldsDelegateService extends CoreDelegate<AddonModDataFieldHandler> {
  protected override defaultHandler: AddonModDataFieldHandler = AddonModDataDefaultFieldHandler;
  protected override featurePrefix = 'AddonModDataFieldsDelegate_';
  protected override handlerNameProperty = 'type';

  constructor() {
    super('AddonModDataFieldsDelegate');
    // Field initialisers run after `super()` has returned, so the base constructor doesn't see the
    // overrides above. Registering here means that `handlerNameProperty` is already `type`.
    fieldHandlers().forEach((handler) => this.registerHandler(handler));
  }

  /** The component that shows the field. `undefined` if the type is unknown. */
  async getComponentForField(field: AddonModDataFieldRecord): Promise<Type<unknown> | undefined> {
    await this.whenHandlersUpdated();
    return this.executeFunctionOnEnabled<ReturnType<NonNullable<AddonModDataFieldHandler['getComponent']>>>(
      field.type,
      'getComponent',
      [field],
    );
  }

  getFieldSearchData(field: AddonModDataFieldRecord, inputData: AddonModDataFormValues): AddonModDataSearchItem[] {
    return (
      this.executeFunctionOnEnabled<AddonModDataSearchItem[]>(field.type, 'getFieldSearchData', [field, inputData]) ??
      []
    );
  }

  getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): AddonModDataFieldEditData[] {
    // The empty list lets callers flatten the results of several fields, where a field without
    // data then adds no item.
    return (
      this.executeFunctionOnEnabled<AddonModDataFieldEditData[]>(field.type, 'getFieldEditData', [
        field,
        inputData,
        originalData,
      ]) ?? []
    );
  }

  getFieldEditFiles(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): CoreFileEntry[] {
    return (
      this.executeFunctionOnEnabled<CoreFileEntry[]>(field.type, 'getFieldEditFiles', [
        field,
        inputData,
        originalData,
      ]) ?? []
    );
  }

  /** The reason why the site would refuse the values, if any. */
  getFieldsNotifications(field: AddonModDataFieldRecord, inputData?: AddonModDataEditItem[]): string | undefined {
    return this.executeFunctionOnEnabled<string>(field.type, 'getFieldsNotifications', [field, inputData]);
  }

  /** Whether this type of field has files. */
  hasFiles(field: AddonModDataFieldRecord): boolean {
    // Decided by whether the method exists, not by the content of an entry. `applyOfflineActions`
    // looks for stored files only if this is true.
    return this.hasFunction(field.type, 'getFieldEditFiles');
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // No answer counts as unchanged.
    return !!this.executeFunctionOnEnabled<boolean>(field.type, 'hasFieldDataChanged', [
      field,
      inputData,
      originalData,
    ]);
  }

  isPluginSupported(type: string): boolean {
    return this.hasHandler(type, true);
  }

  /** The content of the field, changed by the values that are stored on the device but not sent yet. */
  overrideData(
    field: AddonModDataFieldRecord,
    originalContent: AddonModDataEntryContent = {},
    offlineContent?: Record<string, unknown>,
    offlineFiles?: CoreFileEntry[],
  ): AddonModDataEntryContent {
    // Without stored values the content stays as it is, even if files were passed.
    if (!offlineContent) return originalContent;
    // Unlike in the other calls, the field itself is not among the arguments.
    const params = [originalContent, offlineContent, offlineFiles];
    return (
      this.executeFunctionOnEnabled<AddonModDataEntryContent>(field.type, 'overrideData', params) ?? originalContent
    );
  }
}

export const AddonModDataFieldsDelegate = makeSingletonProxy(AddonModDataFieldsDelegateService);

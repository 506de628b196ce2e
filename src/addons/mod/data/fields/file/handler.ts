/*
 * Collects, compares and checks the file of a field, and puts an offline file into an entry. The
 * files don't come with the form values: they are looked up by field record, where the component
 * has registered them. Callers should therefore pass the record that the form uses.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataFieldBaseHandler, mustSupplyValue } from '../../classes/base-field-handler';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../../types';
import { getFormFiles, hasStoredFile, haveFilesChanged, overrideFile } from './stored-files';

/** A file of any type. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldFileHandlerService extends AddonModDataFieldBaseHandler {
  name = 'AddonModDataFieldFileHandler';
  type = 'file';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/file')).AddonModDataFieldFileComponent;
  }

  getFieldEditData(field: AddonModDataFieldRecord): AddonModDataFieldEditData[] {
    return [{ fieldid: field.id, subfield: 'file', files: getFormFiles(field) }];
  }

  getFieldEditFiles(field: AddonModDataFieldRecord): CoreFileEntry[] {
    return getFormFiles(field);
  }

  hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    _inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    // The form starts with at most one file, so the entry's list is cut in the same way. Otherwise
    // an entry with two files would seem changed at once.
    return haveFilesChanged(field, originalData?.files?.slice(0, 1) ?? []);
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // The first item decides: `{"online":[],"offline":0}` is no file, while `"offline":1` is
    // enough.
    return field.required && !inputData.slice(0, 1).some(hasStoredFile) ? mustSupplyValue() : undefined;
  }

  overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
    offlineFiles?: CoreFileEntry[],
  ): AddonModDataEntryContent {
    return overrideFile(originalContent, offlineContent['file'], offlineFiles);
  }
}

export const AddonModDataFieldFileHandler = makeSingletonProxy(AddonModDataFieldFileHandlerService);
